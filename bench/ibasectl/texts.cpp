// Long texts in an edit field: put in at first, and wrapped anew while its window gets another
// width, against Qt.
#include "bench/race.h"
#include "iframe.hpp"
#include "imle.hpp"
#include "platform/window/testscreen.h"
#include <QApplication>
#include <QPlainTextEdit>
#include <string>
#include <vector>

// Makes texts of 5 MB from a few words and gives them to two edit fields, first as a new text and
// then again and again in another width. The text is built from whole words until it has at least
// 5,000,000 bytes, with a line break after each word whose index is a multiple of wordsInLine. The
// resizing race needs the text that the first race leaves in the fields, so the two belong
// together in this order.
static std::string textOf(const std::vector<const char*>& words, size_t wordsInLine)
{
    std::string text;
    for (size_t word = 0; text.size() < 5'000'000; ++word) {
        // The square mixes the words without a random generator: with seven words, indexes 0 to 5
        // pick 0, 1, 4, 2, 2, 4.
        text += words[word * word % 101 % words.size()];
        text += word % wordsInLine ? ' ' : '\n';
    }
    return text;
}

int main(int count, char** arguments)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(count, arguments);
    testScreenOpen(800, 600);

    const std::vector<const char*> english = {"the",   "windows", "of",    "a",
                                              "house", "open",    "slowly"};
    const std::vector<const char*> arabic = {"البيت", "الكبير", "في", "المدينة",
                                             "مفتوح", "كل",     "يوم"};
    // Thai has no blanks between words, so places to wrap have to be found within these strings.
    const std::vector<const char*> thai = {"ที่นี่มีน้ำท่วมโรงเรียน", "ประเทศไทย", "เป็นภาษาที่สวยงาม"};
    const struct
    {
        std::string name, text;
    } cases[] = {
        {"5 MB in short lines", textOf(english, 8)},
        {"5 MB in paragraphs", textOf(english, 100)},
        {"5 MB of Arabic", textOf(arabic, 80)},
        {"5 MB of Thai", textOf(thai, 20)},
    };
    for (const auto& [name, text] : cases) {
        IFrameWindow frame(1ul);
        IMultiLineEdit edit(1, &frame, &frame, {0, 0, 400, 300});
        QPlainTextEdit widget;
        widget.resize(400, 300);
        frame.show();
        widget.show();
        // Converted ahead of the race, so that Qt's time doesn't include the way from UTF-8.
        const QString qtText = QString::fromStdString(text);
        race(
            name.c_str(), 1,
            [&] {
                edit.setText(text.c_str());
                testRun();
            },
            [&] {
                widget.setPlainText(qtText);
                QApplication::processEvents();
            });
        int step = 0, qtStep = 0;
        race(
            "  in another width", 1,
            [&] {
                // Widths run from 301 to 389, then 300, and around again, so each pass differs
                // from the one before and the lines have to be wrapped anew.
                edit.sizeTo({300u + ++step % 90, 300u});
                testRun();
            },
            [&] {
                widget.resize(300 + ++qtStep % 90, 300);
                QApplication::processEvents();
            });
    }
}
