// A renderer brings the data of dragged items from the source to the target, in the ways that it
// knows. Drag handlers ask theirs one after the other. This is what both sides have in common.
#pragma once
#include "idmitem.hpp"

class IDMRenderer : public IVBase
{
public:
    IDMRenderer() = default;
    explicit IDMRenderer(const char* rmfs, const char* types = IDM::any);

    // Names joined by commas. "Any" accepts every type.
    virtual IString supportedTypes() const { return types; }
    virtual IString supportedRMFs() const { return rmfs; }
    virtual void setSupportedTypes(const IString& supportedTypes) { types = supportedTypes; }
    virtual void setSupportedRMFs(const IString& supportedRMFs);

protected:
    // The ways that a target of this library knows, and in between those that only a source does.
    static IString libraryRMFs(const IString& ofSource = {});
    // Whether one of the names is in the other list, also as a part of a name there.
    static Boolean shareType(const IString& names, const IString& others);

private:
    IString types = IDM::any, rmfs;
};
