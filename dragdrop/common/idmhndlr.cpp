#include "idmhndlr.hpp"
#include "iwindow.hpp"
#include "notificationcode.h"

IDMRenderer* IDMHandler::renderer(unsigned position)
{
    return renderers.elementAtPosition(position);
}
void IDMHandler::replaceRenderer(unsigned position, const IDMRenderer& renderer)
{
    renderers.removeAtPosition(position);
    renderers.addAtPosition(position, const_cast<IDMRenderer*>(&renderer));
}
void IDMHandler::addRenderer(const IDMRenderer& renderer)
{
    renderers.addAsLast(const_cast<IDMRenderer*>(&renderer));
}
void IDMHandler::removeRenderer(unsigned position) { renderers.removeAtPosition(position); }

void IDMHandler::removeRenderer(const IDMRenderer& renderer)
{
    for (unsigned position = 1; position <= numberOfRenderers(); ++position)
        if (IDMHandler::renderer(position) == &renderer)
            return removeRenderer(position);
}

void IDMHandler::setRenderer(const IDMRenderer& renderer)
{
    renderers.removeAll();
    IDMHandler::addRenderer(renderer);
}

IBase::Boolean IDMHandler::isContainerControl(const IWindow* window)
{
    return window &&
           classOf(static_cast<WindowHandle>(window->handle().value())) == CLASS_CONTAINER;
}
