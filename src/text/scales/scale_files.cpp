#include "text/scales/scale_files.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "text/text_tool_settings.h"

namespace {

constexpr std::string_view WorkFile = "HS07.TMP";
constexpr int16_t FormatMark = 440;

bool Plausible(const TScaleSettings& s)
{
    const auto within = [](float value, float most) { return std::abs(value) <= most; };
    const auto soundLevel = [&](const TScaleLevel& level) {
        return within(level.Step, 1000) && within(level.TickLength, 1000) && within(level.TickWidth, 1000);
    };
    return within(s.OriginX, 100000) && within(s.OriginY, 100000) && within(s.Length, 10000) && within(s.Radius, 10000) && within(s.TextDistance, 1000) &&
           within(s.Angle, 720) && within(s.StartAngle, 720) && within(s.EndAngle, 720) && std::ranges::all_of(s.Levels, soundLevel);
}

}  // namespace

std::string ScaleFileBytes(const TScale& scale)
{
    auto settings = scale.settings;
    auto header = scale.textSettings;
    settings.FormatMark = FormatMark;
    header.lineCount = int16_t(scale.labelCount);
    std::string bytes(BytesOf(settings));
    bytes.append(BytesOf(header));
    return bytes.append(reinterpret_cast<const char*>(scale.labels.data()), scale.labelCount * sizeof(TTextLineRecord));
}

std::optional<TScale> ScaleOfFileBytes(std::string_view bytes)
{
    TByteReader in{bytes};
    TScale scale;
    scale.settings = Read<TScaleSettings>(in);
    scale.textSettings = Read<TTextStoreHeader>(in);
    if (in.failed || Remaining(in) % sizeof(TTextLineRecord) != 0 || !Plausible(scale.settings)) return {};
    scale.labelCount = std::min({size_t(std::max<int>(+scale.textSettings.lineCount, 0)), Remaining(in) / sizeof(TTextLineRecord), MaxScaleLabels});
    RepairTextStoreHeader(scale.textSettings);
    if (scale.settings.ScaleKind != StraightScale) scale.settings.ScaleKind = CircularScale;
    for (size_t i = 0; i < scale.labelCount; i++) {
        scale.labels[i] = Read<TTextLineRecord>(in);
        RepairTextLine(scale.labels[i]);
    }
    return scale;
}

TScale ReadScaleWorkFile()
{
    if (FileThere(WorkFile))
        if (const auto scale = ScaleOfFileBytes(ReadWholeFile(WorkFile))) return *scale;
    TScale scale{.settings = GetParam(TextToolSettingsBlock).Scale, .textSettings = ReadTextStoreHeader()};
    if (!Plausible(scale.settings)) scale.settings = {};
    return scale;
}

void WriteScaleWorkFile(const TScale& scale)
{
    auto settings = GetParam(TextToolSettingsBlock);
    settings.Scale = scale.settings;
    PutParam(TextToolSettingsBlock, settings);
    WriteWholeFile(WorkFile, ScaleFileBytes(scale));
}
