// Shows what windows can be made of, each kind on a page of its own. A good start for a program is
// the page that looks most like it.
#include "pages.h"
#include <iapp.hpp>
#include <iframe.hpp>
#include <inotebk.hpp>
#include <vector>

enum { galleryId = 1, bookId };

class GalleryWindow : public IFrameWindow
{
public:
    GalleryWindow() : IFrameWindow("Gallery", galleryId), book(bookId, this, this)
    {
        book.setOrientation(INotebook::backpagesTopRightTabsTop).setBinding(INotebook::solid);
        const ISize letter = characterSize(); // grows with the scale of the screen
        book.setMajorTabSize(letter * IPair(15, 2));
        add("~Buttons", buttonsPage(&book));
        add("~Texts", textsPage(&book));
        add("~Choices", choicesPage(&book));
        add("~Values", valuesPage(&book));
        add("~Pictures", picturesPage(&book));
        add("C~anvases", canvasesPage(&book));
        add("C~ontainers", containersPage(&book));
        setClient(&book);
        moveSizeToClient({{100, 100}, ISize(book.minimumSize().maximum(letter * IPair(113, 25)))});
        book.setFocus();
        show();
    }

private:
    void add(const char* tab, Page page)
    {
        using Settings = INotebook::PageSettings;
        book.addLastPage(Settings(tab, nullptr, Settings::majorTab | Settings::autoPageSize),
                         page.get());
        pages.push_back(std::move(page));
    }

    INotebook book;
    std::vector<Page> pages;
};

int main()
{
    GalleryWindow window;
    IApplication::current().run();
}
