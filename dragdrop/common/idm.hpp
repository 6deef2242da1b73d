// The words that source and target of a drag exchange: what the data is and how it may be fetched.
//
//   #include <idmitem.hpp>
//   const IString formats = IDMItem::rmfFrom(IDM::rmLibrary, IDMItem::processFormat());
#pragma once
#include "ibase.hpp"

class IDMRenderVocabulary
{
public:
    // Types of data.
    static constexpr const char* any = "Any";
    static constexpr const char* binary = "Binary";
    static constexpr const char* binaryData = "Binary Data";
    static constexpr const char* bitmap = "Bitmap";
    static constexpr const char* container = "Container";
    static constexpr const char* containerObject = "Container Object";
    static constexpr const char* file = "File";
    static constexpr const char* icon = "Icon";
    static constexpr const char* menuItem = "Menuitem";
    static constexpr const char* plainText = "Plain Text";
    static constexpr const char* text = "Text";
    static constexpr const char* toolBarButton = "ToolBarButton";
    static constexpr const char* unknown = "Unknown";

    // Rendering mechanisms: who fetches it.
    static constexpr const char* rmFile = "DRM_HALVEXFILE";
    static constexpr const char* rmObject = "DRM_OBJECT";
    static constexpr const char* rmDiscard = "DRM_DISCARD";
    static constexpr const char* rmPrint = "DRM_PRINT";
    static constexpr const char* rmLibrary = "DRM_Pyra++UI"; // this library, on both sides
    static constexpr const char* rmNone = "";

    // Rendering formats: the form it has on its way.
    static constexpr const char* rfUnknown = "DRF_UNKNOWN";
    // By rmLibrary: the item's source name is the text, of 255 bytes at most.
    static constexpr const char* rfText = "DRF_TEXT";
    // Stays in its process. An item offers it as IDMItem::processFormat(), which names the process.
    static constexpr const char* rfProcess = "DRF_PROCESS";
    static constexpr const char* rfSharedMemory = "DRF_SHAREDMEM";
    static constexpr const char* rfObject = "DRF_OBJECT";
    static constexpr const char* rfNone = "";
};

class IDM : public IDMRenderVocabulary
{
public:
    enum DropIndicator : unsigned char { notHere, dropAllowed, notWithThisOperation, neverDrop };
    enum RenderCompletion : unsigned char { targetSuccessful = 1, targetFailed };

    // Handed on to the system with each drag.
    static IBase::Boolean dragOption;
};
