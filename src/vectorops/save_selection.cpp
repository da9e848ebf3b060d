#include "vectorops/save_selection.h"

#include "shell/services/not_built.h"
#include "shell/services/program_texts.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

void SaveSelectionAsProfile() { NotBuilt("SaveSelectionAsProfile"); }

bool CheckProfileFile(std::string_view name)
{
    constexpr uint8_t curveStart = 16;
    constexpr int marked = 13, messageFalls = 300;
    const auto profile = ReadVectors(name).value_or(TVectorArray());
    for (size_t i = 1; i < profile.size(); i++) {
        const auto& r = profile[i];
        if (r.x > profile[i - 1].x - 0.001f && (r.kind == KindPoint || r.kind == curveStart)) continue;
        SetDrawMode(CopyMode, marked);
        DrawPointMarker(1, r.x, r.y);
        ErrorBox(messageFalls);
        return false;
    }
    return true;
}
