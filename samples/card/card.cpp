// A card that is dragged over a table. It doesn't flicker: what has changed is painted in memory
// and then shown at once.
#include <iapp.hpp>
#include <icanvas.hpp>
#include <ifont.hpp>
#include <iframe.hpp>
#include <igbitmap.hpp>
#include <igrafctx.hpp>
#include <igshapes.hpp>
#include <igstring.hpp>
#include <imoushdr.hpp>
#include <ipainhdr.hpp>

// Shows a card on a table and lets mouse button 1 drag it. A press on the card notes in grip where
// it is held and captures the pointer; as long as the capture lasts, each move places the card
// anew, and the release ends it. Moving the card only marks an area for painting. The paint
// handler then draws the whole table in memory and copies the changed part to the window.
enum { frameId = 1, tableId };

class Table : public ICanvas, public IPaintHandler, public IMouseHandler
{
public:
    explicit Table(IWindow* frame) : ICanvas(tableId, frame, frame)
    {
        // Both handler classes have a function of this name, so each call must say whose it means.
        IPaintHandler::handleEventsFor(this);
        IMouseHandler::handleEventsFor(this);
        // In proportion to the letters, which are larger on some screens.
        const long unit = characterSize().height();
        card = IRectangle(IPoint(2 * unit, 2 * unit), ISize(6 * unit, 9 * unit));
    }
    ~Table()
    {
        IMouseHandler::stopHandlingEventsFor(this);
        IPaintHandler::stopHandlingEventsFor(this);
    }

protected:
    Boolean paintWindow(IPaintEvent& event) override
    {
        const IRectangle changed = event.rect();
        // The picture is as large as the whole table, so draw() can use the table's own
        // coordinates, whatever part has changed.
        IGraphicContext picture(size()), window(event.presSpaceHandle());
        draw(picture);
        // The part is cut out of the picture and put back at its own corner, so that it lands
        // where it belongs.
        IGBitmap(picture, changed).moveTo(changed.bottomLeft()).drawOn(window);
        return true;
    }

    Boolean mouseClicked(IMouseClickEvent& event) override
    {
        if (event.mouseButton() != IMouseClickEvent::button1)
            return false;
        if (event.mouseAction() == IMouseClickEvent::up && hasPointerCaptured())
            releasePointer();
        // The second press of a double click arrives as doubleClick, not as down. Without it, a
        // quick second press would not take hold of the card.
        const bool isPressed = event.mouseAction() == IMouseClickEvent::down ||
                               event.mouseAction() == IMouseClickEvent::doubleClick;
        if (!isPressed || !card.contains(event.mousePosition()))
            return false; // the click still brings the window forward
        // With the card's corner at (40, 40) and a press at (55, 70), grip is (15, 30). When the
        // pointer moves on to (60, 75), the corner goes to (45, 45), and the card doesn't jump to
        // the pointer.
        grip = event.mousePosition() - card.bottomLeft();
        if (!pointerCapture()) // it may have it from a press whose end went elsewhere
            capturePointer();
        return false;
    }
    Boolean mouseMoved(IMouseEvent& event) override
    {
        // The capture itself tells that the card is being dragged; there is no flag besides it to
        // keep in step.
        if (hasPointerCaptured())
            moveCard(event.mousePosition() - grip);
        return false;
    }

private:
    void moveCard(const IPoint& corner)
    {
        const IRectangle before = card;
        card.moveTo(corner);
        // Both places need painting: the old one, where a trace of the card would stay, and the
        // new one. That is why the old rectangle is kept before the move.
        refresh((before | card).expandedBy(1), true);
    }

    void draw(IGraphicContext& context) const
    {
        context.setDrawOperation(IGraphicBundle::fill).setFillColor(IColor(38, 102, 74));
        context.draw(IGRectangle(IRectangle(IPoint(), size())));
        // The card is made 6 units wide, so the rounding is one unit: 96 / 6 = 16 for letters 16
        // high.
        const long rounding = card.width() / 6;
        context.setFillColor(IColor::white);
        context.draw(IGRectangle(card).setRounding({rounding, rounding}));

        const IFont font = IFont("Helv", 64).setVectorOnly();
        // Half of the text's width puts the heart in the middle across; in height, a third of the
        // ascender is taken off.
        const IPair half(font.textWidth(heart) / 2, font.maxAscender() / 3);
        context.setPenColor(IColor(196, 43, 43));
        context.draw(IGString(heart, card.center() - half, font));
    }

    static constexpr const char* heart = "♥";
    IRectangle card;
    IPair grip; // from the card's corner to the pointer
};

int main()
{
    IFrameWindow window("Card", frameId);
    // Declared after the window, its parent, and therefore destroyed before it.
    Table table(&window);
    window.setClient(&table);
    window.show();
    IApplication::current().run();
}
