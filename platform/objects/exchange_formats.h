// The suite's clipboard formats beside the MIME types by which desktops know the same content.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/data_object.h"
#include "platform/windows/host.h"

// The MIME types in which a data object can be offered, the best first.
std::vector<std::string> offeredTypes(IDataObject& data);
std::vector<uint8_t> renderType(IDataObject& data, const std::string& type);
bool holdsSuiteLinks(IDataObject& data); // for which others get the files behind them

// What can be made of the types that somebody else offers.
std::vector<FORMATETC> receivedFormats(const std::vector<std::string>& types);
HRESULT receiveFormat(const HostData& data, const std::vector<std::string>& types, const FORMATETC& format,
                      STGMEDIUM* medium);

// A copy of the block's bytes, or of the whole stream.
std::vector<uint8_t> bytesOf(const STGMEDIUM& medium);
FORMATETC formatFor(UINT clipboardFormat); // with the medium in which the format usually comes
