// The pages of the gallery, one source file each.
#pragma once
#include <memory>

class IWindow;

using Page = std::unique_ptr<IWindow>;
Page buttonsPage(IWindow* parent);
Page textsPage(IWindow* parent);
Page choicesPage(IWindow* parent);
Page valuesPage(IWindow* parent);
Page picturesPage(IWindow* parent);
Page canvasesPage(IWindow* parent);
Page containersPage(IWindow* parent);
