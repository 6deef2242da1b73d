#include "iacckey.hpp"
#include "iexcept.hpp"
#include "ikeyhdr_text.h"
#include "librarymessages.h"
#include "platform/kernel/characters.h"
#include "platform/window/accelerators.h"
#include <algorithm>

static_assert(int{IKey::kEnter} == VK_ENTER && int{IKey::kF1} == VK_F1 &&
              int{IKey::kF24} == VK_F24);

static constexpr unsigned short keyKinds = AF_CHAR | AF_VIRTUALKEY | AF_SCANCODE | AF_PLANE;
static constexpr unsigned short actions = AF_SYSCOMMAND | AF_HELP;

static constexpr struct
{
    IKey::KeyModifier modifier;
    unsigned short flag;
} modifierFlags[] = {{IKey::kCtrl, AF_CONTROL}, {IKey::kAlt, AF_ALT}, {IKey::kShift, AF_SHIFT}};

// The bytes of the first character.
static std::string_view firstCharacter(const IString& text)
{
    const std::string_view whole(text, std::max(text.length(), 1u));
    std::string_view rest = whole;
    takeCharacter(rest);
    return whole.substr(0, whole.size() - rest.size());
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

IAcceleratorKey& IAcceleratorKey::setCharacter(const IString& character,
                                               const IKey::KeyModifier& modifiers)
{
    const Accelerator entry = acceleratorFor(firstCharacter(character));
    key = entry.key;
    replaceFlags(keyKinds, entry.flags);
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
    if (const char32_t codePoint = codePointIn(platformEntry()))
        return textOfCodePoint(codePoint);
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
        IException::throwLibraryError(LibraryMessage::notPossible, IEXCEPTION_LOCATION(),
                                      IException::invalidParameter);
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
    return static_cast<unsigned long>(flags & ~actions) << 16 | key;
}

IBase::Boolean IAcceleratorKey::isIdentical(const IAcceleratorKey& other) const
{
    return flags == other.flags && key == other.key && command == other.command;
}

Accelerator IAcceleratorKey::platformEntry() const { return {flags, key, command}; }
