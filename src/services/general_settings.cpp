#include "services/general_settings.h"

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/relief_header.h"
#include "services/tool_record.h"

std::string_view WorkModeSuffix()
{
    constexpr std::string_view suffixes[] = {"", " (label)", " (plate)", " (serial plate)", " (panel)", " (2D-mill)", " (3D-stamp)", " (relief)"};
    const int mode = GetParam(ViewBlock).WorkMode;
    return mode > 0 && mode < int(std::size(suffixes)) ? suffixes[mode] : "";
}

std::string CurrentToolCaption()
{
    TToolRecord tools[LayerCount];                // the tool table begins with the tools of the layers
    GetParam(ToolTableBlock, tools, sizeof tools);
    const auto& tool = tools[CurrentLayer];
    return tool.WSt == 0 && tool.FEt == 0 ? "NO TOOL!" : TrimTrailingBlanks(tool.FrText.str().substr(0, 30));
}

TReliefCaption ReliefCaptionInfo()
{
    TReliefHeader header;
    if (FileByteSize(ReliefFileName) < int64_t(sizeof header)) return {};
    TRecordFile file{ReliefFileName};
    if (!ResetLogged(file, sizeof header, ModeRead) || BlockReadLogged(file, &header, 1) < 1) return {};
    const auto length = [](int cells, float spacing) { return RealToText(3, 3, cells > 0 ? (cells - 1) * double(spacing) : 0); };
    return {(header.ShortName.empty() ? "" : header.ShortName.str() + " : ") + header.Name.str(),
            length(header.Columns, header.SpacingX), length(header.Rows, header.SpacingY)};
}
