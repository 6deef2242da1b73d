// Paints static texts.
#pragma once
#include "ipainhdr.hpp"

class IStaticText;

class IStaticTextHandler : public IPaintHandler
{
public:
    static IStaticTextHandler& instance();
    enum class Behind { filled, kept };
    // The text alone, if there is one, by the alignment and the colours of the control.
    static void drawText(const IStaticText& control, const IPresSpaceHandle& space, Behind behind);

protected:
    Boolean paintWindow(IPaintEvent& event) override;
};
