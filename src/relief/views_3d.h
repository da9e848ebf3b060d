// The relief and paths seen from the side, turned with the panel until the user closes it. No view changes the relief.
// The work area is left to the caller to draw again.
#pragma once
#include <string_view>

#include "relief/space_picture.h"
#include "relief/view_panel.h"

extern TVectorArray (*AskSolidProc)();                    // set at start-up: three corners a facet of a file that the user picks, or none

void ShowRelief3DView();                                  // a solid may be shown in its place
void ShowReliefVolumeView(std::string_view paths);        // what they leave of the plate
void ShowVectorsIn3DView(std::string_view file);          // over the relief; "PLayer" means all relief path layers
void ShowLevelLines3D();
void ShowGridIn3DView(const TReliefGrid& workGrid);

// One picture of it in the view as it is: a block with the relief as its top, drawn as the TViewKind says.
void DrawReliefBlock(TSpacePicture& picture, const TReliefGrid& workGrid, const TViewAngles& view);
