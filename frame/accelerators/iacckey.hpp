// One key that gives a command. Two of them are the same key whatever commands they give.
//
//   const IAcceleratorKey print("p", IKey::kCtrl, ICommand::kCommand, 11);
//   const IAcceleratorKey next(IKey::kF6, IKey::kNoModifier, ICommand::kCommand, 12);
#pragma once
#include "icommand.hpp"
#include "istring.hpp"
#include "istyle.hpp"

struct Accelerator;

struct IKey
{
    enum VirtualKey : unsigned short {
        kNoKey,
        kButton1,
        kButton2,
        kButton3,
        kBreak,
        kBackSpace,
        kTab,
        kBackTab,
        kNewLine,
        kShiftKey,
        kCtrlKey,
        kAltKey,
        kAltGraf,
        kPause,
        kCapsLock,
        kEsc,
        kSpace,
        kPageUp,
        kPageDown,
        kEnd,
        kHome,
        kLeft,
        kUp,
        kRight,
        kDown,
        kPrintScreen,
        kInsert,
        kDelete,
        kScrollLock,
        kNumLock,
        kEnter,
        kSysRq,
        kF1, // up to F24
        kF2,
        kF3,
        kF4,
        kF5,
        kF6,
        kF7,
        kF8,
        kF9,
        kF10,
        kF11,
        kF12,
        kF24 = kF1 + 23
    };

    using KeyModifier = IStyleOf<IKey>;
    static constexpr KeyModifier kCtrl{0, 1};
    static constexpr KeyModifier kAlt{0, 2};
    static constexpr KeyModifier kShift{0, 4};
    static constexpr KeyModifier kNoModifier{0, 8};
};

class IAcceleratorKey : public IBase
{
public:
    IAcceleratorKey(IKey::VirtualKey key, const IKey::KeyModifier& modifiers,
                    ICommand::ActionType action, ICommand::CommandId command);
    IAcceleratorKey(const IString& character, const IKey::KeyModifier& modifiers,
                    ICommand::ActionType action, ICommand::CommandId command);
    explicit IAcceleratorKey(const Accelerator& entry);

    IAcceleratorKey& setKey(IKey::VirtualKey key,
                            const IKey::KeyModifier& modifiers = IKey::kNoModifier);
    IAcceleratorKey& setCharacter(const IString& character,
                                  const IKey::KeyModifier& modifiers = IKey::kNoModifier);
    IAcceleratorKey& setModifiers(const IKey::KeyModifier& modifiers);
    // No key and an empty text for keys of the other kind.
    IKey::VirtualKey virtualKey() const;
    IString character() const;
    IKey::KeyModifier modifiers() const;

    IAcceleratorKey& setCommand(ICommand::CommandId command);
    IAcceleratorKey& setSystemCommand(ICommand::CommandId command);
    IAcceleratorKey& setHelp();
    ICommand::ActionType actionType() const;
    ICommand::CommandId commandId() const;

    unsigned long compareKey() const;
    bool operator==(const IAcceleratorKey& other) const
    {
        return compareKey() == other.compareKey();
    }
    Boolean isIdentical(const IAcceleratorKey& other) const;
    Accelerator platformEntry() const;

private:
    void setAction(ICommand::ActionType action, ICommand::CommandId command);
    void replaceFlags(unsigned short off, unsigned short on);

    unsigned short flags = 0, key = 0, command = 0; // as the window system has them
};
