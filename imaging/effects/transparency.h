// The transparency of images: a short list of colours, palette indices and regions, a mask created from this list, and
// a mask that the caller has set. In masks of 1 bit, set bits are transparent; in 8 bits, 255 is opaque.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLIsImageTransparent(HIMAGE image);

// Owned by the image; null if there are no entries.
const KblTransparencyEntry* KBLGetImageTransparentData(HIMAGE image, int* count);
// Up to 10 entries; count 0 removes all. The mask that was created from the previous entries is deleted in any case.
int KBLSetImageTransparent(HIMAGE image, const KblTransparencyEntry* entries, int count);

// Returns the effective mask, rotated like the image. The caller has to delete it. 0 if the image is opaque.
HIMAGE KBLGetImageTransparentImage(HIMAGE image);
// Replaces the mask that is created from the entries. The mask must have 1 or 8 bits, otherwise 0 is returned. The
// image takes the ownership.
int KBLSetImageTransparentMask(HIMAGE image, HIMAGE mask);
// Sets the caller's own mask, with the same rules. Mask 0 removes it and returns 0.
int KBLSetImageTransparentEx(HIMAGE image, HIMAGE mask);
HIMAGE KBLGetImageTransparentImageEx(HIMAGE image); // the image keeps the ownership

// Makes the colour at a point transparent in a GIF file with a single picture. clear: removes the transparency instead.
int KBLSetImageTransparentOrig(const char* path, int x, int y, int clear);

// Prepares a transparent picture for effects: returns 24 bits with an alpha of 8 bits, where transparent pixels have
// the colour of visible neighbours, so that filters don't mix hidden colours into the result. Returns 0 for opaque
// images. The second function makes these pixels white again.
HIMAGE KblCreateForEffects(HIMAGE image);
int KblWhitenHidden(HIMAGE image);
}

// Returns the whole transparency as 8 bits. ownedByCaller = 0: it is the image's own mask, which must not be deleted.
HIMAGE KblGetTransparencyAsAlpha(HIMAGE image, int& ownedByCaller);

#pragma GCC visibility pop
