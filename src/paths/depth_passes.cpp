#include "paths/depth_passes.h"

#include "shell/services/not_built.h"

TDepthPassSettings DepthPassSettingsOf(const TGeneralSettings&) { NotBuilt("DepthPassSettingsOf"); return {}; }
int DepthPassCount(float, float) { NotBuilt("DepthPassCount"); return 1; }
std::optional<TVectorArray> CutInDepthPasses(const TVectorArray&, const TToolRecord&, const TDepthPassSettings&) { NotBuilt("CutInDepthPasses"); return {}; }
std::optional<TVectorArray> GenerateDepthPasses(std::string_view, const TToolRecord&, const TDepthPassSettings&) { NotBuilt("GenerateDepthPasses"); return {}; }
bool AppendRampedPasses(TVectorArray&, const TVectorArray&, const TPassSeries&, const TToolRecord&) { NotBuilt("AppendRampedPasses"); return false; }
void AppendWithRampPlunges(TVectorArray&, const TVectorArray&, float, float, float) { NotBuilt("AppendWithRampPlunges"); }
void InsertRampPlunges(TVectorArray&, const TVectorArray&, float, float, float) { NotBuilt("InsertRampPlunges"); }
