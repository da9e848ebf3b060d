#include "ui/pictures.h"

#include "shell/services/not_built.h"

constinit TGreyWeights GreyWeights{};

void ResetGreyWeights() { NotBuilt("ResetGreyWeights"); }
void SetRedWeight(float) { NotBuilt("SetRedWeight"); }
void SetGreenWeight(float) { NotBuilt("SetGreenWeight"); }
void SetBlueWeight(float) { NotBuilt("SetBlueWeight"); }
int GreyOfRGB(int, int, int) { NotBuilt("GreyOfRGB"); return {}; }
int GreyOfRGB100(int, int, int) { NotBuilt("GreyOfRGB100"); return {}; }
TPixelRows BitmapToGreyRows(const Picture&, bool) { NotBuilt("BitmapToGreyRows"); return {}; }
TPixelRows BitmapToPixelRows(const Picture&) { NotBuilt("BitmapToPixelRows"); return {}; }
TPixelRows PictureFileToGreyRows(std::string_view, bool) { NotBuilt("PictureFileToGreyRows"); return {}; }
TPixelRows PictureFileToPixelRows(std::string_view) { NotBuilt("PictureFileToPixelRows"); return {}; }
bool ConvertPictureFile(std::string_view, std::string_view, int) { NotBuilt("ConvertPictureFile"); return {}; }
bool SaveDrawingBitmap(std::string_view, int, const Canvas&) { NotBuilt("SaveDrawingBitmap"); return {}; }
bool ExtractArchiveEntry(std::string_view, std::string_view, std::string_view) { NotBuilt("ExtractArchiveEntry"); return {}; }
void ShowPictureFile(std::string_view, const TScreenRegion&, int) { NotBuilt("ShowPictureFile"); }
