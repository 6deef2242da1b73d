// Rows that are deleted one by one from a large table, whose columns stay as wide as what they
// hold, against Qt. Ours also finds texts that the program has changed without a word.
#include "bench/race.h"
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "icnrobj.hpp"
#include "iframe.hpp"
#include "platform/window/testscreen.h"
#include <QApplication>
#include <QHeaderView>
#include <QTableWidget>

static constexpr int rows = 50000;

int main(int count, char** words)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, words);
    testScreenOpen(800, 600);

    IFrameWindow frame(1ul);
    ICnrCtl table(1, &frame, &frame, {0, 0, 400, 300}, ICnrCtl::defaultStyle(),
                  ICnrCtl::detailsView);
    QTableWidget widget(rows, 3);
    widget.resize(400, 300);
    widget.horizontalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    widget.horizontalHeader()->setResizeContentsPrecision(-1);
    for (int column = 0; column < 3; ++column)
        table.addColumn(new IContainerColumn(IContainerColumn::DataSource::text));
    table.disableRefresh();
    const auto textOf = [](int row) { return "Größe " + std::to_string(row * 37L % rows); };
    for (int row = 0; row < rows; ++row)
        table.addObject(new ICnrObj(textOf(row).c_str()));
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < 3; ++column)
            widget.setItem(row, column, new QTableWidgetItem(QString::fromStdString(textOf(row))));
    table.enableRefresh();
    frame.show();
    widget.show();
    testRun();
    QApplication::processEvents();
    race(
        "delete a row of 50,000", 1,
        [&] {
            table.setSelected(table.objectAt(100)).deleteSelectedObjects();
            testRun();
        },
        [&] {
            widget.removeRow(100);
            QApplication::processEvents();
        });
}
