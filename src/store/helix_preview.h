// Helical paths, and drawings of tool paths turned and tilted in space. Angles are radians where nothing else is said.
#pragma once
#include <string_view>

#include "services/vector_records.h"
#include "services/whole_files.h"

struct THelix {
    float x = 0, y = 0, radius = 0;
    float startAngle = 0, step = 0;           // step: between two points
    float pitch = 0, depth = 0;
};
// Drawn while they are made. False: such a helix makes no sense or has more points than a path may have.
bool GenerateHelixDown(TVectorArray& out, const THelix& helix);
bool GenerateHelixDownAndUp(TVectorArray& out, const THelix& helix);
bool GenerateHelixUp(TVectorArray& out, const THelix& helix);

// --- paths point by point ---
struct TPreviewOptions {
    float rotation = 0, tilt = 0;             // degrees
    bool penDown = false;                     // PreviewStep draws
    bool fitView = false;
    bool record = false;                      // what is drawn goes to VekAR2.TMP too, as a flat drawing
};
struct TProjectedPreview {
    int colorLow = 0, colorHigh = 0;
    float referenceLevel = 10000;             // PreviewLineToByLevel: what reaches above it has the high colour
    float rotation = 0, cosTilt = 1, sinTilt = 0;
    TVectorRecord centre;
    float lastZ = 0;
    bool penDown = false, recording = false;
    TFileWriter recorded;
    TVectorRecord2D corners[4][2] = {};       // of the box on the screen, at its lowest and its highest z
};
void InitPreview(TProjectedPreview& preview, const TExtents3D& box, const TPreviewOptions& options);
void PreviewMoveTo(TProjectedPreview& preview, float x, float y, float z);
void PreviewStep(TProjectedPreview& preview, float x, float y, float z);
void PreviewLineToByLevel(TProjectedPreview& preview, float x, float y, float z);
void FinishPreview(TProjectedPreview& preview);

TVectorRecord2D ProjectPoint(const TProjectedPreview& preview, float x, float y, float z);
// From above; scale: palette entries a millimetre.
void DrawDepthGradientSegment(const TVectorRecord& from, const TVectorRecord& to, float lowest, float scale);

bool PreviewFile3D(std::string_view file, const TExtents3D& box);    // a whole file from one side; false: stopped by the user
