#include "photo_browser/shell/kpx_app.h"

int main(int count, char** arguments) { return CKpxApp().Main(count, arguments); }
