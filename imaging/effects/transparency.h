// Which pixels of an image are transparent: a short list of colours, palette indices and regions, a mask made from the
// list, and a mask of a caller's own. A set bit of a mask of 1 bit is transparent; of 8 bits 255 is opaque.
#pragma once

#include "imaging/core/image_types.h"

#pragma GCC visibility push(default)

extern "C" {
int KBLIsImageTransparent(HIMAGE image);

const KblTransparencyEntry* KBLGetImageTransparentData(HIMAGE image, int* count); // the image's own; null for none
// Up to 10 entries; none clears them. The mask made from the old ones is gone in any case.
int KBLSetImageTransparent(HIMAGE image, const KblTransparencyEntry* entries, int count);

// The mask that counts, turned as the image is; to be deleted by the caller. 0 without any transparency.
HIMAGE KBLGetImageTransparentImage(HIMAGE image);
// A mask of 1 or 8 bits in place of the one made from the entries, and belongs to the image then; 0 for others.
int KBLSetImageTransparentMask(HIMAGE image, HIMAGE mask);
// The caller's own mask: the same rules; mask 0 takes it away and gives 0.
int KBLSetImageTransparentEx(HIMAGE image, HIMAGE mask);
HIMAGE KBLGetImageTransparentImageEx(HIMAGE image); // still the image's own

// Makes the colour under a point transparent in a GIF file of one picture, or none.
int KBLSetImageTransparentOrig(const char* path, int x, int y, int clear);

// A transparent picture as effects need it: 24 bits, its transparency as 8 bits, and below it the colours that are seen
// beside it, so that nothing else is mixed with them. 0 for opaque ones. The second brings white there again.
HIMAGE KblCreateForEffects(HIMAGE image);
int KblWhitenHidden(HIMAGE image);
}

// All transparency as 8 bits; ownedByCaller = 0: the image's own mask.
HIMAGE KblGetTransparencyAsAlpha(HIMAGE image, int& ownedByCaller);

#pragma GCC visibility pop
