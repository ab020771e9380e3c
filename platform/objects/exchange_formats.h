// Converts between the suite's clipboard formats and the MIME types of other programs.
#pragma once

#include <string>
#include <vector>

#include "platform/objects/data_object.h"
#include "platform/windows/host.h"

enum class OfferedBy { clipboard, drag };

// The MIME types that a data object can be converted to, in the order of preference.
std::vector<std::string> offeredTypes(IDataObject& data, OfferedBy way);
std::vector<uint8_t> renderType(IDataObject& data, const std::string& type);
bool holdsSuiteLinks(IDataObject& data); // if so, other programs get their targets instead

// The clipboard formats that can be made from another program's MIME types.
std::vector<FORMATETC> receivedFormats(const std::vector<std::string>& types);
HRESULT receiveFormat(const HostData& data, const std::vector<std::string>& types, const FORMATETC& format,
                      STGMEDIUM* medium);

// Copies the bytes of a memory block or of a whole stream.
std::vector<uint8_t> bytesOf(const STGMEDIUM& medium);
FORMATETC formatFor(UINT clipboardFormat); // sets the default medium of the clipboard format
