#include "platform/objects/host_exchange.h"

#include "platform/objects/component.h"

namespace {

class Offered : public HostData {
public:
    Offered(IDataObject* data, OfferedBy way)
        : object(data)
        , types(offeredTypes(*data, way)) {}
    std::vector<std::string> formats() const override { return types; }
    std::vector<uint8_t> data(const std::string& format) const override { return renderType(*object, format); }

    const Holder<IDataObject> object;

private:
    const std::vector<std::string> types;
};

class Received : public Component<IDataObject> {
public:
    explicit Received(std::shared_ptr<HostData> data)
        : data(std::move(data))
        , types(this->data ? this->data->formats() : std::vector<std::string>())
        , formats(receivedFormats(types)) {}

    HRESULT GetData(const FORMATETC* format, STGMEDIUM* medium) override {
        if (!format || !medium) return E_INVALIDARG;
        if (QueryGetData(format) != S_OK) return DV_E_FORMATETC;
        return receiveFormat(*data, types, *format, medium);
    }
    HRESULT GetDataHere(const FORMATETC*, STGMEDIUM*) override { return E_NOTIMPL; }
    HRESULT QueryGetData(const FORMATETC* format) override {
        if (format)
            for (const FORMATETC& each : formats)
                if (each.cfFormat == format->cfFormat && each.tymed & format->tymed) return S_OK;
        return S_FALSE;
    }
    HRESULT GetCanonicalFormatEtc(const FORMATETC*, FORMATETC*) override { return DATA_S_SAMEFORMATETC; }
    // Desktops can't report back to the source, so it doesn't learn that files were moved when they were pasted.
    HRESULT SetData(const FORMATETC*, STGMEDIUM*, bool) override { return E_NOTIMPL; }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** out) override {
        return direction == DATADIR_GET ? CreateFormatEnumerator(formats, out) : E_NOTIMPL;
    }

private:
    const std::shared_ptr<HostData> data;
    const std::vector<std::string> types;
    const std::vector<FORMATETC> formats;
};

} // namespace

std::shared_ptr<HostData> offerToHost(IDataObject* data, OfferedBy way) { return std::make_shared<Offered>(data, way); }

Holder<IDataObject> receiveFromHost(std::shared_ptr<HostData> data) {
    if (auto* own = dynamic_cast<Offered*>(data.get())) return own->object;
    return Holder<IDataObject>::take(new Received(std::move(data)));
}
