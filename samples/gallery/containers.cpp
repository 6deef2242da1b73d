// The same objects in five containers, each with another view.
#include "pages.h"
#include <icnrcol.hpp>
#include <icnrctl.hpp>
#include <imcelcv.hpp>
#include <vector>

// The name becomes the text of the container object, which the views show and the first column of
// the details reads. Country and people are public because the other columns reach them through
// pointers to members.
struct City : public ICnrObj
{
    City(const char* name, const char* country, unsigned people)
        : ICnrObj(name, ISystemPointerHandle(ISystemPointerHandle::folder)), country(country),
          people(people)
    {}

    IString country;
    unsigned people;
};

class ContainersPage : public IMultiCellCanvas
{
public:
    explicit ContainersPage(IWindow* parent)
        : IMultiCellCanvas(1, parent, parent), icons(10, this, this), names(11, this, this),
          texts(12, this, this), tree(13, this, this), details(14, this, this)
    {
        name.setHeadingText("City");
        country.setHeadingText("Country");
        people.setHeadingText("People");
        // The container gets the addresses of the columns, so these have to outlive it.
        details.addColumn(&name).addColumn(&country).addColumn(&people);

        for (ICnrCtl* container : {&icons, &names, &texts, &tree, &details})
            container->showTitle().showTitleSeparator().enableTabStop();
        icons.setTitle("Icons").showIconView();
        names.setTitle("Names").showMiniIcons().showNameView();
        texts.setTitle("Texts").showTextView();
        tree.setTitle("Tree").showTreeTextView();
        details.setTitle("Details").showDetailsView();

        // The containers share the objects; the last one that goes deletes them.
        const std::vector<City*> cities{new City("Bergen", "Norway", 291940),
                                        new City("Cork", "Ireland", 222333),
                                        new City("Evora", "Portugal", 53591)};
        for (ICnrCtl* container : {&icons, &names, &texts, &tree, &details}) {
            for (City* city : cities)
                container->addObject(city);
            container->setDeleteObjectsOnClose();
        }
        // Only the tree gets this object, as a child of Bergen. It is no City, so it must stay out
        // of the details, whose columns read members of City. The branch is expanded once the
        // child is in it.
        tree.addObject(new ICnrObj("Fantoft"), cities[0]).expandTree();
        // Comes after the objects are added, since it arranges those that are there.
        icons.arrangeIconView();

        addToCell(&icons, 2, 2).addToCell(&names, 4, 2).addToCell(&texts, 6, 2);
        // Three columns wide, the details cover columns 4 to 6, below both names and texts.
        addToCell(&tree, 2, 4).addToCell(&details, 4, 4, 3);
        for (int column : {2, 4, 6})
            setColumnWidth(column, 0, true);
        setRowHeight(2, 0, true).setRowHeight(4, 0, true);
        // Column 7 and row 5 hold nothing; they keep a margin at the right and at the bottom.
        setColumnWidth(7, defaultCell().width()).setRowHeight(5, defaultCell().height());
    }

private:
    // Declared before the containers and so destroyed after them.
    IContainerColumn name{IContainerColumn::DataSource::text}, country{&City::country},
        people{&City::people};
    ICnrCtl icons, names, texts, tree, details;
};

Page containersPage(IWindow* parent) { return std::make_unique<ContainersPage>(parent); }
