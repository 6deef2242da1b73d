// Parts of a large drawing, and photographs that are made small, against Qt.
#include "bench/race.h"
#include "igbitmap.hpp"
#include "iglist.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"
#include "platform/window/testscreen.h"
#include <QApplication>
#include <QGraphicsScene>
#include <QImage>
#include <QPainter>
#include <deque>
#include <filesystem>

// Draws parts of a scene of 100,000 rectangles, then scales a picture that it has written to a
// temporary file. Both libraries get the same coordinates and sizes. The drawing is built once and
// only drawn in the race, while the picture starts from its file in each pass.
static constexpr int shapes = 100000, side = 10000;

static void partsOfDrawing()
{
    // A deque leaves its elements where they are as it grows, so the boxes keep the addresses they
    // had when the list got them.
    std::deque<IGRectangle> boxes;
    IGList list;
    QGraphicsScene scene;
    for (int i = 0; i < shapes; ++i) {
        // Box 300 lies at x = 11100 % 10000 = 1100 and y = 30300 % 10000 = 300. The places repeat
        // after 10,000 boxes, so ten lie on each.
        const int x = i * 37 % side, y = i * 101 % side;
        IGRectangle& box = boxes.emplace_back(IRectangle(x, y, x + 30, y + 20));
        box.setGraphicBundle(IGraphicBundle().setFillColor(IColor::yellow));
        list.addAsLast(box);
        scene.addRect(x, y, 30, 20, QPen(), QBrush(Qt::yellow));
    }
    for (const int seen : {20, 800}) {
        IGraphicContext context(ISize(seen, seen));
        QImage image(seen, seen, QImage::Format_RGB32);
        const auto draw = [&] { context.draw(list); };
        const auto drawQt = [&] {
            QPainter painter(&image);
            // Equal source and target rectangles draw the corner at the origin unscaled.
            scene.render(&painter, image.rect(), image.rect());
        };
        QApplication::processEvents(); // makes its index
        race(seen == 20 ? "corner of 100,000 shapes" : "window of 100,000 shapes", 1, draw, drawQt);
    }
}

static void photographs()
{
    const std::string file = std::filesystem::temp_directory_path() / "benchphotograph.bmp";
    QImage photograph(3000, 2000, QImage::Format_RGB888);
    photograph.fill(Qt::darkGreen);
    photograph.save(file.c_str());
    race(
        "photograph made small", 1,
        [&] {
            IGBitmap(IString(file.c_str())).sizeTo({300, 200});
        },
        [&] { keep(QImage(file.c_str()).scaled(300, 200)); });
    std::filesystem::remove(file);
}

int main(int count, char** words)
{
    // Has to be set before the QApplication, which picks its platform when it is made.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, words);
    testScreenOpen(100, 100);
    partsOfDrawing();
    photographs();
}
