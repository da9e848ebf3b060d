#include "ui/main_caption.h"

#include <string>

#include "platform/character_set.h"
#include "services/current_command.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/system.h"
#include "services/text_records.h"
#include "ui/main_window.h"
#include "ui/work_area.h"

static std::string Millimetres(double value) { return RealToText(3, 3, value); }

static std::string DrawingCaption()                    // empty until it has a name
{
    const auto name = GetParam(DrawingNameBlock).str();
    if (name.empty() || name.ends_with('\\')) return {};
    return " - [" + ShownPath(name) + "]";
}

void UpdateMainCaption(float version)
{
    const auto quoted = [](std::string_view name) { return " - \"" + std::string(name) + "\""; };
    const auto size = [](std::string_view width, std::string_view height) { return "{" + std::string(width) + "mm x " + std::string(height) + "mm}"; };
    const auto versionText = " " + RealToText(4, 3, double(version) / 1000);
    if (ActiveModule == ModuleReliefEditor) {
        const auto relief = ReliefCaptionInfo();
        const auto reliefSize = relief.width.empty() ? "" : " - " + size(relief.width, relief.height);
        return SetWindowCaption(ProductName() + versionText + reliefSize + (relief.name.empty() ? "" : quoted(relief.name)));
    }
    const auto tool = CurrentToolCaption();
    const auto plate = size(Millimetres(PlateExtents.max.x - PlateExtents.min.x), Millimetres(PlateExtents.max.y - PlateExtents.min.y));
    SetWindowCaption(ProductName() + std::string(WorkModeSuffix()) + versionText + DrawingCaption() + " - " + plate +
                     (tool.empty() ? "" : quoted(tool).substr(0, 30)));
}
