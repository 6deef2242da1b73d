// What the handlers of drags have in common: renderers, which they ask in their order and do not
// own. The functions here make windows take part in drag and drop. The user drags with the right
// mouse button, unless ORVIK_DRAG_BUTTON=1 has made it the left one.
//
// A drop on a control that takes part in none is one on the window around it, so a form takes files
// also where its buttons and fields are. Only containers keep drops to themselves.
//
//   #include <ientryfd.hpp>
//   IEntryField name(1, &canvas, &canvas);
//   IDMHandler::enableDragDropFor(&name);
#pragma once
#include "idmprov.hpp"
#include "idmrendr.hpp"
#include "ihandler.hpp"
#include "ilnseq.hpp"
#include "iwindow.hpp"

class IMenu;

class IDMHandler : public IHandler
{
public:
    // A window without a usual item provider needs one: IDMItemProvider::setProviderFor.
    static void enableDragDropFor(IWindow* window);
    static IWindow* enableDefaultDragDropFor(IWindow* window); // gives it the usual one
    static void enableDropOn(IWindow* window);
    static void enableDragFrom(IWindow* window);
    template <IDMProvidedControl Control>
    static void enableDragDropFor(Control* control)
    {
        enableDragDropFor(static_cast<IWindow*>(control));
        IDMItemProvider::ensureProviderFor(control);
    }
    template <IDMProvidedControl Control>
    static void enableDropOn(Control* control)
    {
        enableDropOn(static_cast<IWindow*>(control));
        IDMItemProvider::ensureProviderFor(control);
    }
    template <IDMProvidedControl Control>
    static void enableDragFrom(Control* control)
    {
        enableDragFrom(static_cast<IWindow*>(control));
        IDMItemProvider::ensureProviderFor(control);
    }
    // From all submenus of a menu bar, or from one, known by its window.
    static void enableDragFrom(IMenu* menu);
    static void enableDragFromSubmenu(IWindow* submenu);

    // Positions count from 1.
    virtual unsigned long numberOfRenderers() const { return renderers.numberOfElements(); }
    virtual IDMRenderer* renderer(unsigned position);
    virtual void replaceRenderer(unsigned position, const IDMRenderer& renderer);
    virtual void addRenderer(const IDMRenderer& renderer);
    virtual void removeRenderer(unsigned position);
    virtual void removeRenderer(const IDMRenderer& renderer);
    virtual void setRenderer(const IDMRenderer& renderer); // instead of all others

    // Containers tell their owners about drags, instead of hearing the messages themselves.
    static Boolean isContainerControl(const IWindow* window);

private:
    ISequence<IDMRenderer*> renderers;
};

// A handler that takes renderers of one side only.
template <class Renderer>
class IDMHandlerOf : public IDMHandler
{
public:
    IDMHandlerOf() { addRenderer(*Renderer::defaultRenderer()); }
    // Attached to the window, which gets its usual item provider if it has one.
    explicit IDMHandlerOf(IWindow* window) : IDMHandlerOf() { handleEventsFor(window); }
    template <IDMProvidedControl Control>
    explicit IDMHandlerOf(Control* control)
        : IDMHandlerOf(static_cast<IWindow*>(IDMItemProvider::ensureProviderFor(control)))
    {}

    Renderer* renderer(unsigned position) override
    {
        return static_cast<Renderer*>(IDMHandler::renderer(position));
    }
    using IDMHandler::removeRenderer;
    virtual void replaceRenderer(unsigned position, const Renderer& renderer)
    {
        IDMHandler::replaceRenderer(position, renderer);
    }
    virtual void addRenderer(const Renderer& renderer) { IDMHandler::addRenderer(renderer); }
    virtual void removeRenderer(const Renderer& renderer) { IDMHandler::removeRenderer(renderer); }
    virtual void setRenderer(const Renderer& renderer) { IDMHandler::setRenderer(renderer); }

    void replaceRenderer(unsigned, const IDMRenderer&) override {}
    void addRenderer(const IDMRenderer&) override {}
    void removeRenderer(const IDMRenderer&) override {}
    void setRenderer(const IDMRenderer&) override {}
};
