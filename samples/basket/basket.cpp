// A basket for files: they are dropped on it from other programs, and dragged out again together.
// Those that the program is started with lie in it, too.
//
// Things are dragged with the right mouse button, or with the left one after ORVIK_DRAG_BUTTON=1.
#include <filesystem>
#include <iapp.hpp>
#include <idmhndlr.hpp>
#include <idmsrcop.hpp>
#include <idmtgtev.hpp>
#include <iframe.hpp>
#include <iinfoa.hpp>
#include <ilistbox.hpp>

enum { frameId = 1, listId };

// A file on its way. Others know it by its type, by its folder and name, and by what they may do
// with it: <rmFile,rfText> means that they read the file themselves.
class FileItem : public IDMItem
{
public:
    // Out of the basket.
    FileItem(IDMSourceOperation* operation, const IString& file)
        : IDMItem(operation, IDM::file, copyable, noAttributes)
    {
        const unsigned slash = file.lastIndexOf('/');
        setContainerName(file.subString(1, slash));
        setSourceName(file.subString(slash + 1));
        setTargetName(file.subString(slash + 1));
        setRMFs(rmfFrom(IDM::rmFile, IDM::rfText));
    }
    static Boolean generateSourceItems(IDMSourceOperation* operation)
    {
        const auto& list = static_cast<const IListBox&>(*operation->sourceWindow());
        for (unsigned long i = 0; i < list.count(); ++i)
            operation->addItem(new FileItem(operation, list.itemText(i)));
        return !list.isEmpty();
    }

    // Into the basket: only files, and only from elsewhere.
    explicit FileItem(const Handle& item) : IDMItem(item)
    {
        enableMove(false);
        enableLink(false);
        enableCopy(hasType(IDM::file) && !sameWindow());
    }
    Boolean targetDrop(IDMTargetDropEvent& event) override
    {
        auto& list = static_cast<IListBox&>(*event.window());
        const IString file = containerName() + sourceName();
        if (list.locateText(file) == IListBox::notFound)
            list.addAscending(file);
        return true;
    }
};

class BasketWindow : public IFrameWindow
{
public:
    BasketWindow() : IFrameWindow("Basket", frameId), list(listId, this, this), info(this)
    {
        IDMItemProvider::setProviderFor(&list, &provider);
        IDMHandler::enableDragDropFor(&list);

        const ICurrentApplication& application = IApplication::current();
        for (long i = 1; i < application.argc(); ++i)
            list.addAscending(std::filesystem::absolute(std::string(application.argv(i))).c_str());

        info.setInactiveText("Drop files here. The right mouse button drags them out.");
        setClient(&list);
        list.setFocus();
        show();
    }

private:
    IDMItemProviderFor<FileItem> provider;
    IListBox list;
    IInfoArea info;
};

int main(int argc, char* argv[])
{
    IApplication::current().setArgs(argc, argv);
    BasketWindow window;
    IApplication::current().run();
}
