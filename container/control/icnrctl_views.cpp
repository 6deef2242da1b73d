// The views of a container, and the tree.
#include "icnrctl.hpp"
#include "icnrinfo.hpp"
#include "iexcept.hpp"
#include "ireslib.hpp"
#include "objectrecords.h"

// The bits of the former view are cleared along with setting the new ones: going from the flowed
// name view to the tree text view drops VIEW_NAME and VIEW_FLOWED. Mini icons, the tree line and
// target emphasis are not in the mask and stay as they are.
ICnrCtl& ICnrCtl::setView(unsigned long view)
{
    constexpr unsigned long all =
        VIEW_TEXT | VIEW_NAME | VIEW_ICON | VIEW_DETAILS | VIEW_FLOWED | VIEW_TREE;
    return changeWindowAttributes(all, view);
}
ICnrCtl& ICnrCtl::showTextView() { return setView(VIEW_TEXT); }
ICnrCtl& ICnrCtl::showFlowedTextView() { return setView(VIEW_TEXT | VIEW_FLOWED); }
ICnrCtl& ICnrCtl::showNameView() { return setView(VIEW_NAME); }
ICnrCtl& ICnrCtl::showFlowedNameView() { return setView(VIEW_NAME | VIEW_FLOWED); }
ICnrCtl& ICnrCtl::showIconView() { return setView(VIEW_ICON); }
ICnrCtl& ICnrCtl::showDetailsView() { return setView(VIEW_DETAILS); }
ICnrCtl& ICnrCtl::showTreeTextView() { return setView(VIEW_TREE | VIEW_TEXT); }
ICnrCtl& ICnrCtl::showTreeNameView() { return setView(VIEW_TREE | VIEW_NAME); }
ICnrCtl& ICnrCtl::showTreeIconView() { return setView(VIEW_TREE | VIEW_ICON); }
// This bit goes with any view, so it is switched by itself.
ICnrCtl& ICnrCtl::showMiniIcons(Boolean show) { return switchAttribute(VIEW_MINI, show); }

// Of the bits that matter, those that are set.
static bool shows(unsigned long attributes, unsigned long set, unsigned long clear = 0)
{
    // Bits outside both masks don't count. With VIEW_TEXT to be set and VIEW_TREE to be clear,
    // text with flowed passes, but text with tree leaves both bits after the masking and fails. If
    // set is 0, none of the bits in clear may be there.
    return (attributes & (set | clear)) == set;
}

IBase::Boolean ICnrCtl::isTextView(Boolean notTree) const
{
    // With notTree the tree bit has to be clear. Without it that bit is left out of the
    // comparison, and the tree's text view counts as a text view too.
    return shows(viewAttributes(), VIEW_TEXT, bitsIf(notTree, VIEW_TREE));
}
IBase::Boolean ICnrCtl::isNameView(Boolean notTree) const
{
    return shows(viewAttributes(), VIEW_NAME, bitsIf(notTree, VIEW_TREE));
}
IBase::Boolean ICnrCtl::isIconView(Boolean notTree) const
{
    return shows(viewAttributes(), VIEW_ICON, bitsIf(notTree, VIEW_TREE));
}
IBase::Boolean ICnrCtl::isDetailsView() const { return shows(viewAttributes(), VIEW_DETAILS); }
IBase::Boolean ICnrCtl::isTreeView() const { return shows(viewAttributes(), VIEW_TREE); }
IBase::Boolean ICnrCtl::isFlowed() const { return shows(viewAttributes(), VIEW_FLOWED); }
IBase::Boolean ICnrCtl::isMiniIconView() const { return shows(viewAttributes(), VIEW_MINI); }
IBase::Boolean ICnrCtl::isTreeTextView() const
{
    return shows(viewAttributes(), VIEW_TREE | VIEW_TEXT);
}
IBase::Boolean ICnrCtl::isTreeNameView() const
{
    return shows(viewAttributes(), VIEW_TREE | VIEW_NAME);
}
IBase::Boolean ICnrCtl::isTreeIconView() const
{
    return shows(viewAttributes(), VIEW_TREE | VIEW_ICON);
}
IBase::Boolean ICnrCtl::isFlowedTextView() const
{
    // The tree bit must be clear here in every case, as the caller has no choice about it.
    return shows(viewAttributes(), VIEW_TEXT | VIEW_FLOWED, VIEW_TREE);
}
IBase::Boolean ICnrCtl::isFlowedNameView() const
{
    return shows(viewAttributes(), VIEW_NAME | VIEW_FLOWED, VIEW_TREE);
}

ICnrCtl& ICnrCtl::arrangeIconView()
{
    // A refusal by the window becomes an exception, so a normal return means that the message was
    // accepted.
    if (!sendEvent(CM_ARRANGE))
        IException::throwGUIError("CM_ARRANGE",
                                  IExceptionLocation::in("icnrctl2", "ICnrCtl::arrangeIconView()"));
    return *this;
}

// ---- Where things can be dropped

static constexpr unsigned long targetEmphasis = VIEW_ORDEREDTARGET | VIEW_MIXEDTARGET;

ICnrCtl& ICnrCtl::setNormalTargetEmphasis() { return changeWindowAttributes(targetEmphasis, 0); }
ICnrCtl& ICnrCtl::setOrderedTargetEmphasis()
{
    // The mask holds both bits, so a mixed emphasis set earlier is cleared in the same step and
    // the two never stand together through these setters.
    return changeWindowAttributes(targetEmphasis, VIEW_ORDEREDTARGET);
}
ICnrCtl& ICnrCtl::setMixedTargetEmphasis()
{
    return changeWindowAttributes(targetEmphasis, VIEW_MIXEDTARGET);
}
IBase::Boolean ICnrCtl::isNormalTargetEmphasis() const
{
    // Normal has no bit of its own: it is the absence of the other two.
    return shows(viewAttributes(), 0, targetEmphasis);
}
IBase::Boolean ICnrCtl::isOrderedTargetEmphasis() const
{
    return shows(viewAttributes(), VIEW_ORDEREDTARGET);
}
IBase::Boolean ICnrCtl::isMixedTargetEmphasis() const
{
    return shows(viewAttributes(), VIEW_MIXEDTARGET);
}

// ---- The tree

static IEventData recordOrAll(const ICnrObj* object)
{
    // Null is allowed here and gives an empty parameter, which is how expandTree() and
    // collapseTree() ask for the whole tree.
    return object ? IEventData(object->recordCore()) : IEventData();
}

ICnrCtl& ICnrCtl::expand(ICnrObj* object)
{
    // The exception also reaches callers that are in the middle of something, such as
    // moveObjectTo() while it rebuilds a branch.
    if (!sendEvent(CM_EXPANDTREE, recordOrAll(object)))
        IException::throwGUIError("CM_EXPANDTREE",
                                  IExceptionLocation::in("icnrctl7", "ICnrCtl::expand(ICnrObj*)"));
    return *this;
}
ICnrCtl& ICnrCtl::collapse(ICnrObj* object)
{
    if (!sendEvent(CM_COLLAPSETREE, recordOrAll(object)))
        IException::throwGUIError(
            "CM_COLLAPSETREE", IExceptionLocation::in("icnrctl7", "ICnrCtl::collapse(ICnrObj*)"));
    return *this;
}
ICnrCtl& ICnrCtl::expandTree() { return expand(nullptr); }
ICnrCtl& ICnrCtl::collapseTree() { return collapse(nullptr); }

ICnrCtl& ICnrCtl::showTreeLine(short width)
{
    // The present settings are read first because INFO_ATTRIBUTES hands over the whole attribute
    // word. Starting from an empty record would clear the view's bits together with all the
    // others.
    ICnrInfo info = containerInfo();
    info->treeLine = width;
    info->attributes |= VIEW_TREELINE;
    return setContainerInfo(info, INFO_TREELINE | INFO_ATTRIBUTES);
}
// Only the bit is cleared; the width isn't touched.
ICnrCtl& ICnrCtl::hideTreeLine() { return switchAttribute(VIEW_TREELINE, false); }

ICnrCtl& ICnrCtl::setTreeIndent(long indent)
{
    // An empty record is enough, since the flag names the one field that is to be taken and the
    // zeros in the others don't matter.
    ICnrInfo info;
    info->treeIndent = IPair::nearest(indent);
    return setContainerInfo(info, INFO_TREEINDENT);
}

ICnrCtl& ICnrCtl::setTreeItemIconSize(const ISize& size)
{
    ICnrInfo info;
    info->treeIconSize = {static_cast<std::int32_t>(size.width()),
                          static_cast<std::int32_t>(size.height())};
    return setContainerInfo(info, INFO_TREEICONSIZE);
}

ICnrCtl& ICnrCtl::setTreeExpandIcons(const IPointerHandle& expand, const IPointerHandle& collapse)
{
    ICnrInfo info;
    info->expandIcon = expand;
    info->collapseIcon = collapse;
    // The window gets the icons before the members change. If this throws, the members still hold
    // the former pair.
    setContainerInfo(info, INFO_TREEICONS);
    expandIcon = expand;
    collapseIcon = collapse;
    return *this;
}
ICnrCtl& ICnrCtl::setTreeExpandIcons(const IResourceId& expand, const IResourceId& collapse)
{
    // Each icon comes from the library of its own id, so the two may differ. Both are loaded
    // before anything is changed, and a failed load leaves the container as it was.
    return setTreeExpandIcons(expand.resourceLibrary().loadIcon(expand),
                              collapse.resourceLibrary().loadIcon(collapse));
}
