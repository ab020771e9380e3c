#include "photo_browser/browser/folder_for_new_pictures.h"

#include "photo_browser/browser/browser_wnd.h"

// Albums contain only links, and search results are deleted when the user leaves them.
std::string FolderForNewPictures(const CBrowserWnd& browser) {
    const bool isAlbum = KpxFolderIsAlbum(browser.GetFolder(), nullptr);
    return isAlbum ? browser.GetContext().GetMyPicturesFolder(false) : browser.GetFolderPath();
}
