#include "store/helix_preview.h"

#include "shell/services/not_built.h"

bool GenerateHelixDown(TVectorArray&, const THelix&) { NotBuilt("GenerateHelixDown"); return false; }
bool GenerateHelixDownAndUp(TVectorArray&, const THelix&) { NotBuilt("GenerateHelixDownAndUp"); return false; }
bool GenerateHelixUp(TVectorArray&, const THelix&) { NotBuilt("GenerateHelixUp"); return false; }
void InitPreview(TProjectedPreview&, const TExtents3D&, const TPreviewOptions&) { NotBuilt("InitPreview"); }
void PreviewMoveTo(TProjectedPreview&, float, float, float) { NotBuilt("PreviewMoveTo"); }
void PreviewStep(TProjectedPreview&, float, float, float) { NotBuilt("PreviewStep"); }
void PreviewLineToByLevel(TProjectedPreview&, float, float, float) { NotBuilt("PreviewLineToByLevel"); }
void FinishPreview(TProjectedPreview&) { NotBuilt("FinishPreview"); }
bool PreviewFile3D(std::string_view, const TExtents3D&) { NotBuilt("PreviewFile3D"); return false; }
void DrawRotatedBox3D(const TExtents3D&, float, float) { NotBuilt("DrawRotatedBox3D"); }
void DrawDepthGradientSegment(const TVectorRecord&, const TVectorRecord&, float, float) { NotBuilt("DrawDepthGradientSegment"); }
