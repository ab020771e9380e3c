// A format that a single filter imports. It is recognised by the file extension.
#pragma once

#include <string>

#include "drawing/services/format_registry.h"
#include "drawing/services/host.h"
#include "platform/objects/component.h"

class CFilterFormat : public Component<IVnxFormat> {
public:
    const char* GetVersionTag() final { return ""; }
    const char* GetExtensions(uint32_t subIndex) final { return subIndex == 0 ? extensions.c_str() : nullptr; }
    const char* GetFilterText(uint32_t subIndex) final { return subIndex == 0 ? filterText.c_str() : nullptr; }
    HRESULT GetFilterClsid(CLSID* id) final {
        if (!id) return E_INVALIDARG;
        *id = filter;
        return S_OK;
    }
    uint32_t GetImportDataObjectFormats(tagVnxFormatDescriptor*, uint32_t) override { return 0; }
    int CheckOption(intptr_t) final { return 0; }

protected:
    CFilterFormat(const CLSID& filter, uint32_t name, std::string all) // `name` is the id of a text of the library
        : filter(filter)
        , extensions(std::move(all))
        , filterText(typeInDialogs(libraryText(name), extensions)) {}

private:
    const CLSID filter;
    const std::string extensions, filterText;
};
