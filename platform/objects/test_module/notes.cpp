// A module with one class, for the tests of creating objects by identifier.
#include "platform/objects/component.h"

namespace {
constexpr CLSID noteClass = {0x4E, 0x6F, 0x74, {0x65}};

// Serves as the factory and also as the object that it creates.
class Factory : public Component<IClassFactory> {
public:
    explicit Factory(const CLSID& classId)
        : classId(classId) {}
    HRESULT CreateInstance(IUnknown* outer, const IID& id, void** out) override {
        // An unknown class is refused here and not in DllGetClassObject(), which makes a factory
        // for any identifier.
        if (outer || classId != noteClass) return outer ? CLASS_E_NOAGGREGATION : CLASS_E_CLASSNOTAVAILABLE;
        // The temporary holder gives up its reference at the end of the statement, so the object
        // lives on by the one that QueryInterface() adds.
        return Holder<IClassFactory>::take(new Factory(classId))->QueryInterface(id, out); // any object will do
    }
    HRESULT LockServer(bool) override { return S_OK; }

private:
    const CLSID classId;
};
} // namespace

extern "C" __attribute__((visibility("default"))) HRESULT DllGetClassObject(const CLSID* classId, const IID* id,
                                                                            void** out) {
    return Holder<IClassFactory>::take(new Factory(*classId))->QueryInterface(*id, out);
}
