#include "photo_browser/previews/preview_list.h"

CPreviewList::~CPreviewList() = default;
void CPreviewList::Setup(const Layout& next, KpxContext context) {
    layout = next;
    if (context) loader = std::make_unique<CPreviewLoader>(context, *this);
}
void CPreviewList::SetIconSpacing(int, int) {}
int CPreviewList::InsertRecord(Record) { return -1; }
int CPreviewList::InsertItem(const std::string& text, HIMAGE image, const std::string& path, bool borrowed, int mark,
                             void* object) {
    return InsertRecord({text, path, image, borrowed, mark, object});
}
int CPreviewList::AddFile(const std::string& text, const std::string& path, int mark, void* object) {
    return InsertItem(text, 0, path, false, mark, object);
}
const CPreviewList::Record* CPreviewList::GetItemRecord(int) const { return nullptr; }
void* CPreviewList::GetItemObject(int) const { return nullptr; }
int CPreviewList::GetSelectedItem() const { return GetNextItem(-1, LVNI_SELECTED); }
int CPreviewList::CountMarked() const { return 0; }
int CPreviewList::GetItemMark(int) const { return 0; }
void CPreviewList::SetItemMark(int, int) {}
void CPreviewList::StartLoading() {}
void CPreviewList::StopLoading() {}
