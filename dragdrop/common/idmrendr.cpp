#include "idmrendr.hpp"

IDMRenderer::IDMRenderer(const char* rmfs, const char* types)
    : types(types), rmfs(IDMItem::normalizedRMFs(rmfs))
{}

void IDMRenderer::setSupportedRMFs(const IString& supportedRMFs)
{
    rmfs = IDMItem::normalizedRMFs(supportedRMFs);
}

IBase::Boolean IDMRenderer::shareType(const IString& names, const IString& others)
{
    for (unsigned position = 1; position <= names.length();)
        if (others.includes(IDMItem::nextToken(names, position)))
            return true;
    return false;
}

IString IDMRenderer::libraryRMFs(const IString& ofSource)
{
    const IString formats =
        IDMItem::processFormat() + "," + IDM::rfText + "," + IDM::rfSharedMemory;
    return IDMItem::rmfsFrom(IDM::rmLibrary, formats) + ofSource + "," +
           IDMItem::rmfFrom(IDM::rmFile, IDM::rfText) + "," +
           IDMItem::rmfFrom(IDM::rmObject, IDM::rfObject);
}
