// Dialogs from their templates.
#include "platform/controls/button.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/static.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing.h"
#include "platform/window/frames.h"
#include "platform/window/resources.h"
#include "platform/window/resources/resourcereader.h"
#include "platform/window/windows/classes.h"
#include <algorithm>

namespace {

// Builds a dialog from a template resource, which is read once from front to back. WinLoadDlg
// finds the resource and makes a DialogLoader for this one run; its load creates a hidden frame,
// measures the font, places the frame and then adds the items. The reader moves on with each take,
// so the reads must keep the template's order. The unit, the size of the alphabet and the inner
// corner have to be known before the first item, since addItem places by them.
struct Place
{
    int32_t x, y, cx, cy;
};

class DialogLoader
{
public:
    DialogLoader(ModuleHandle module, const Resource& resource)
        : module(module), id(static_cast<uint16_t>(resource.number)), reader(resource)
    {}

    WindowHandle load(WindowHandle parent, WindowHandle owner, WindowProcedure procedure,
                      void* creationData)
    {
        // The reader remembers damage, so one question after a row of reads is enough.
        const uint32_t style = reader.take32();
        const FrameCreation creation{.flags = reader.take32(), .module = module, .resource = id};
        isInPels = reader.take16();
        const Place place = takePlace();
        const std::string title = reader.takeText(), parameters{reader.takeBlock()};
        if (reader.isDamaged())
            return fail(WINERR_RESOURCE_DAMAGED);

        // Created hidden and without size, so that the user does not see it grow. Until keep()
        // hands out the handle, an early return leaves the window to TemporaryWindow.
        TemporaryWindow dialog(WinCreateWindow(parent, className(CLASS_FRAME), title.c_str(),
                                               style & ~WS_VISIBLE, 0, 0, 0, 0, owner, WINDOW_TOP,
                                               id, &creation, nullptr));
        if (!dialog)
            return 0;
        WinSetWindowUShort(dialog, QWS_FLAGS, FF_DIALOGBOX);
        // The dialog's procedure is set after creation and therefore does not see WM_CREATE.
        WinSubclassWindow(dialog, procedure ? procedure : WinDefDlgProc);
        // The parameters may name a font, so they come before the measuring, and the measuring
        // before the placing.
        setParameters(dialog, parameters);
        measureFont(dialog);
        putInPlace(dialog, parent, owner, place);

        for (uint16_t left = reader.take16(); left; --left)
            if (!addItem(dialog))
                return fail(reader.isDamaged() ? WINERR_RESOURCE_DAMAGED : WINERR_CREATION_REFUSED);
        // Catches a count that could not be read and left the loop nothing to do.
        if (reader.isDamaged())
            return fail(WINERR_RESOURCE_DAMAGED);

        // Sent when all items exist, so the procedure can reach them.
        WinSendMsg(dialog, WM_INITDLG, WinEnumDlgItem(dialog, 0, DLGITEM_FIRSTTAB),
                   reinterpret_cast<MessageWord>(creationData));
        // The procedure may have destroyed the dialog while it handled WM_INITDLG.
        if (!WinIsWindow(0, dialog))
            return fail(WINERR_CREATION_REFUSED);
        // The template's wish to be visible is met last, with everything in place.
        if (style & WS_VISIBLE) {
            WinShowWindow(dialog, true);
            WinSetFocus(WINDOW_DESKTOP, dialog);
        }
        return dialog.keep();
    }

private:
    Place takePlace()
    {
        // Only the low 16 bits count, with their sign: 0xFFFF is read as -1.
        const auto take = [this] { return static_cast<int16_t>(reader.take32()); };
        // Braces guarantee that the four reads happen from left to right.
        return {take(), take(), take(), take()};
    }

    // Id, length and value of each, one after the other.
    static void setParameters(WindowHandle window, std::string_view parameters)
    {
        ResourceReader each({RESOURCE_DIALOG, 0, parameters.data(), parameters.size()});
        // A parameter of 0 ends the list.
        while (const uint32_t parameter = each.take32()) {
            const std::string_view value = each.takeBlock();
            WinSetPresParam(window, parameter, static_cast<uint32_t>(value.size()), value.data());
        }
    }

    // Templates count in quarters of a character's width and eighths of its height. The width is an
    // average, which whole pels would tell badly.
    void measureFont(WindowHandle dialog)
    {
        if (!isInPels)
            alphabet = labelSize(WindowSpace(dialog), letters);
    }

    // With an alphabet 182 wide and 16 high, 40 units across are 40 * 182 / 104 = 70 pels, and 14
    // units up are 28. Multiplying first keeps the fraction of the average width.
    Place inPels(const Place& p) const
    {
        const auto width = [this](int32_t units) {
            return units * alphabet.cx / (4 * letterCount);
        };
        const auto height = [this](int32_t units) { return units * alphabet.cy / 8; };
        return {width(p.x), height(p.y), width(p.cx), height(p.cy)};
    }

    // The margin lies around a field that is only as high as its text.
    void makeRoomForLine(Place& place) const
    {
        // If 20 pels are needed and the field has 16, 4 are missing: the lower edge goes down by 2
        // and the height grows to 20. A field that is high enough stays as it is.
        const int32_t missing = std::max(alphabet.cy + scaled(4) - place.cy, 0);
        place.y -= missing / 2;
        place.cy += missing;
    }

    // The template's size is that of the inside. A dialog with an owner lies relative to it, and
    // whole on the screen.
    void putInPlace(WindowHandle dialog, WindowHandle parent, WindowHandle owner,
                    const Place& units)
    {
        const Place place = inPels(units);
        // The frame is reckoned around an inside that begins at 0, 0. With a border of 4 its left
        // and bottom become -4, so the inside begins at 4, 4 within the frame.
        PelRect frame = {0, 0, place.cx, place.cy};
        WinCalcFrameRect(dialog, &frame, false);
        inside = {-frame.left, -frame.bottom};

        const PelSize size = sizeOf(frame);
        PelPoint at = {place.x, place.y};
        // A dialog inside another window is placed as the template says, without mapping or moving
        // it into the work area.
        if (topLevelOf(dialog) == dialog) {
            if (owner)
                WinMapWindowPoints(owner, parent ? parent : WINDOW_DESKTOP, &at, 1);
            at = placeInRoom(workAreaForDialog(dialog), at, size);
        }
        WinSetWindowPos(dialog, 0, at.x, at.y, size.cx, size.cy, POS_MOVE | POS_SIZE);
    }

    // Reads the whole record before it judges it. False means damage, an unknown class or a
    // refused window; load tells damage from the rest.
    bool addItem(WindowHandle dialog)
    {
        const uint32_t number = reader.take32();
        // A class number of 0 means that a class name follows.
        const std::string ownClass = number ? "" : reader.takeText();
        const char* itsClass = number ? className(ClassNumber(number)) : ownClass.c_str();
        const uint16_t itemId = reader.take16();
        const uint32_t style = reader.take32();
        Place place = inPels(takePlace());
        if (number == CLASS_ENTRYFIELD && style & ES_MARGIN)
            makeRoomForLine(place);
        const std::string text = reader.takeText();
        const uint16_t picture = reader.take16();
        const std::string_view parameters = reader.takeBlock();
        std::string controlData{reader.takeBlock()};
        if (reader.isDamaged() || (number && !classNumber(itsClass)))
            return false;
        const WindowClass* const kind = findClass(itsClass);
        if (!kind || kind->number > HIGHEST_CLASS)
            return false;

        // Classes read a whole record, however short it was written.
        constexpr size_t longestRecord = 64;
        // Asked before the record is lengthened, for afterwards it is not empty. A record of 10
        // bytes gets 54 zeros behind it; one longer than 64 keeps its length.
        const bool hasData = !controlData.empty();
        controlData.resize(std::max(controlData.size(), longestRecord));
        // Each item goes below the one before, so the order of the windows is that of the
        // template.
        const WindowHandle item =
            WinCreateWindow(dialog, itsClass, text.c_str(), style, inside.x + place.x,
                            inside.y + place.y, place.cx, place.cy, dialog, WINDOW_BOTTOM, itemId,
                            hasData ? controlData.data() : nullptr, nullptr);
        if (!item)
            return false;
        setParameters(item, parameters);
        if (picture)
            showPicture(dialog, item, picture, style);
        // The item itself says whether it is the default button. If several do, the last one
        // counts.
        if (WinSendMsg(item, WM_QUERYDLGCODE, 0, 0) & DLGC_DEFAULT)
            WinSetWindowULong(dialog, QWL_DEFBUTTON, item);
        return true;
    }

    // A picture that cannot be loaded leaves the item without one and does not stop the dialog.
    void showPicture(WindowHandle dialog, WindowHandle item, uint16_t picture, uint32_t style)
    {
        const bool isButton = classNumberOf(item) == CLASS_BUTTON;
        // A button has a flag for icons, while a static control has a kind, which must be masked
        // and compared.
        const bool isIcon = isButton ? style & BS_ICON : (style & SS_KIND) == SS_ICON;
        const uint32_t handle = isIcon ? WinLoadPointer(WINDOW_DESKTOP, module, picture)
                                       : GpiLoadBitmap(WindowSpace(item), module, picture, 0, 0);
        if (!handle)
            return;
        // The handle is kept with the dialog, not with the item, in the list for its sort.
        ClassData& data = *classData(dialog);
        (isIcon ? data.loadedPointers : data.loadedBitmaps).push_back(handle);
        if (!isButton) {
            WinSendMsg(item, SM_SETHANDLE, handle, 0);
            return;
        }
        ButtonData face{.picture = handle};
        const WindowParams params{
            .status = PARAMS_CONTROLDATA, .controlDataSize = sizeof face, .controlData = &face};
        WinSendMsg(item, WM_SETWINDOWPARAMS, reinterpret_cast<MessageWord>(&params), 0);
    }

    const ModuleHandle module;
    const uint16_t id;
    ResourceReader reader;
    bool isInPels = false;
    static constexpr char letters[] = "abcdefghijklmnopqrstuvwxyz";
    static constexpr int32_t letterCount = sizeof letters - 1;
    // The default makes inPels change nothing: 104 / (4 * 26) and 8 / 8 are both 1. Templates in
    // pels keep it.
    PelSize alphabet{4 * letterCount, 8}; // the size of a text of these letters
    PelPoint inside{};                    // the lower left corner within the frame
};

}

WindowHandle WinLoadDlg(WindowHandle parent, WindowHandle owner, WindowProcedure procedure,
                        ModuleHandle module, uint32_t id, void* creationData)
{
    const Resource* resource = neededResource(module, RESOURCE_DIALOG, id);
    if (!resource)
        return 0;
    return DialogLoader(module, *resource).load(parent, owner, procedure, creationData);
}

MessageWord WinDefDlgProc(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2)
{
    return frameProcedure(dialog, message, p1, p2);
}
