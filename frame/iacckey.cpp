#include "iacckey.hpp"
#include "iexcept.hpp"
#include "platform/kernel/system.h"
#include "platform/window/accelerators.h"

static_assert(int{IKey::kEnter} == VK_ENTER && int{IKey::kF1} == VK_F1 &&
              int{IKey::kF24} == VK_F24);

static constexpr unsigned short keyKinds = AF_CHAR | AF_VIRTUALKEY | AF_SCANCODE;
static constexpr unsigned short actions = AF_SYSCOMMAND | AF_HELP;

static constexpr struct
{
    IKey::KeyModifier modifier;
    unsigned short flag;
} modifierFlags[] = {{IKey::kCtrl, AF_CONTROL}, {IKey::kAlt, AF_ALT}, {IKey::kShift, AF_SHIFT}};

static bool isStartOfUTF8(unsigned char byte)
{
    static constexpr uint32_t UTF8 = 1208;
    uint32_t codePage = 0;
    DosQueryCp(&codePage);
    return codePage == UTF8 && byte >= 0xC0;
}

IAcceleratorKey::IAcceleratorKey(IKey::VirtualKey key, const IKey::KeyModifier& modifiers,
                                 ICommand::ActionType action, ICommand::CommandId command)
{
    setKey(key, modifiers);
    setAction(action, command);
}

IAcceleratorKey::IAcceleratorKey(const IString& character, const IKey::KeyModifier& modifiers,
                                 ICommand::ActionType action, ICommand::CommandId command)
{
    setCharacter(character, modifiers);
    setAction(action, command);
}

IAcceleratorKey::IAcceleratorKey(const Accelerator& entry)
    : flags(entry.flags), key(entry.key), command(entry.command)
{}

void IAcceleratorKey::replaceFlags(unsigned short off, unsigned short on)
{
    flags = (flags & ~off) | on;
}

IAcceleratorKey& IAcceleratorKey::setKey(IKey::VirtualKey newKey,
                                         const IKey::KeyModifier& modifiers)
{
    if (newKey == IKey::kNoKey)
        IException::assertParameter("virtualKey != IKey::kNoKey", IEXCEPTION_LOCATION());
    key = newKey;
    replaceFlags(keyKinds, AF_VIRTUALKEY);
    return setModifiers(modifiers);
}

// Key strokes carry the first two bytes of a character.
IAcceleratorKey& IAcceleratorKey::setCharacter(const IString& character,
                                               const IKey::KeyModifier& modifiers)
{
    const char* bytes = character;
    const auto first = static_cast<unsigned char>(bytes[0]);
    const bool isWide = character.charType(1) == 1 || isStartOfUTF8(first);
    key = isWide ? first | static_cast<unsigned char>(bytes[1]) << 8 : first;
    replaceFlags(keyKinds, AF_CHAR);
    return setModifiers(modifiers);
}

IAcceleratorKey& IAcceleratorKey::setModifiers(const IKey::KeyModifier& modifiers)
{
    replaceFlags(AF_SHIFT | AF_CONTROL | AF_ALT | AF_LONEKEY, 0);
    for (const auto& known : modifierFlags)
        if (modifiers & known.modifier)
            flags |= known.flag;
    return *this;
}

IKey::KeyModifier IAcceleratorKey::modifiers() const
{
    IKey::KeyModifier modifiers;
    for (const auto& known : modifierFlags)
        if (flags & known.flag)
            modifiers = modifiers | known.modifier;
    return modifiers ? modifiers : IKey::kNoModifier;
}

IKey::VirtualKey IAcceleratorKey::virtualKey() const
{
    return flags & AF_VIRTUALKEY ? static_cast<IKey::VirtualKey>(key) : IKey::kNoKey;
}

IString IAcceleratorKey::character() const
{
    if (!(flags & AF_CHAR))
        return {};
    const char bytes[] = {static_cast<char>(key), static_cast<char>(key >> 8)};
    return IString(bytes, bytes[1] ? 2 : 1);
}

void IAcceleratorKey::setAction(ICommand::ActionType action, ICommand::CommandId newCommand)
{
    switch (action) {
    case ICommand::kCommand:
        setCommand(newCommand);
        break;
    case ICommand::kSystemCommand:
        setSystemCommand(newCommand);
        break;
    case ICommand::kHelp:
        setHelp();
        break;
    default:
        IException::throwLibraryError(39, IEXCEPTION_LOCATION(), IException::invalidParameter);
    }
}

IAcceleratorKey& IAcceleratorKey::setCommand(ICommand::CommandId newCommand)
{
    replaceFlags(actions, 0);
    command = newCommand;
    return *this;
}
IAcceleratorKey& IAcceleratorKey::setSystemCommand(ICommand::CommandId newCommand)
{
    replaceFlags(actions, AF_SYSCOMMAND);
    command = newCommand;
    return *this;
}
IAcceleratorKey& IAcceleratorKey::setHelp()
{
    replaceFlags(actions, AF_HELP);
    command = 0;
    return *this;
}

ICommand::ActionType IAcceleratorKey::actionType() const
{
    if (flags & AF_HELP)
        return ICommand::kHelp;
    return flags & AF_SYSCOMMAND ? ICommand::kSystemCommand : ICommand::kCommand;
}
ICommand::CommandId IAcceleratorKey::commandId() const { return flags & AF_HELP ? 0 : command; }

unsigned long IAcceleratorKey::compareKey() const
{
    static constexpr unsigned long keyFlags = 0x7F; // all but the action
    return (flags & keyFlags) << 16 | key;
}

IBase::Boolean IAcceleratorKey::isIdentical(const IAcceleratorKey& other) const
{
    return flags == other.flags && key == other.key && command == other.command;
}

Accelerator IAcceleratorKey::platformEntry() const { return {flags, key, command}; }
