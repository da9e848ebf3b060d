#include "relief/relief_file.h"

#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/session_log.h"

namespace {

constexpr int HeaderSize = sizeof(TReliefHeader);

TReliefHeader HeaderAsInFile(std::string_view name)
{
    TRecordFile file{std::string(name)};
    TReliefHeader header;
    if (FileByteSize(name) < HeaderSize || !ResetLogged(file, 1, ModeRead)) return {};
    return BlockReadLogged(file, &header, HeaderSize) == HeaderSize ? header : TReliefHeader{};
}

}  // namespace

bool IsSaneReliefHeader(const TReliefHeader& h)
{
    constexpr double farthest = 10000, highest = 1000;
    const auto within = [](double value, double limit) { return std::abs(value) <= limit; };       // false for what isn't a number
    return h.SpacingX > 0 && h.SpacingY > 0 && within(h.OriginX, farthest) && within(h.OriginY, farthest) && within(h.ZOffset, highest) &&
           within(XOfColumn(h, h.Columns - 1), farthest) && within(YOfRow(h, h.Rows - 1), farthest) &&
           within(HeightOfRaw(h, h.RawMin), highest) && within(HeightOfRaw(h, h.RawMax), highest);
}

TReliefHeader InitReliefHeader(const TReliefShape& s)
{
    TReliefHeader header{.Rows = uint16_t(s.rows), .Columns = uint16_t(s.columns), .SpacingX = s.spacingX, .SpacingY = s.spacingY,
                         .ZFactor = s.zFactor, .OriginX = s.originX, .OriginY = s.originY, .ZOffset = s.zOffset, .Name = s.name};
    SetRawRange(header, s.rawMin, s.rawMax);
    return header;
}

void SetRawRange(TReliefHeader& header, int lowest, int highest)
{
    header.CellKind = CellsInt16;
    header.RawMin = int16_t(std::clamp(lowest, int(EmptyCell), HighestRaw));
    header.RawMax = int16_t(std::clamp(highest, int(EmptyCell), HighestRaw));
    header.HeightMin = header.ZFactor * header.RawMin;
    header.HeightMax = header.ZFactor * header.RawMax;
}

bool SameCells(const TReliefHeader& a, const TReliefHeader& b)
{
    return a.Rows == b.Rows && a.Columns == b.Columns && a.SpacingX == b.SpacingX && a.SpacingY == b.SpacingY && a.OriginX == b.OriginX &&
           a.OriginY == b.OriginY && a.ZFactor == b.ZFactor && a.ZOffset == b.ZOffset;
}

float ZStepForDepth(float depth)
{
    constexpr struct { float deepest, step; } steps[] = {
        {3, 0.0001f}, {6.1f, 0.0002f}, {15.1f, 0.0005f}, {31, 0.001f}, {61, 0.002f}, {301, 0.01f}, {601, 0.02f}, {3001, 0.1f}, {6001, 0.2f},
    };
    for (const auto& [deepest, step] : steps)
        if (depth <= deepest) return step;
    return 1;
}

TReliefHeader ReadReliefHeader(std::string_view file)
{
    auto header = HeaderAsInFile(file);
    CheckReliefHeader(header);
    return header;
}

TReliefHeader ReadCurrentReliefHeader() { return ReadReliefHeader(ReliefFileName); }

bool WriteReliefHeaderTo(std::string_view name, const TReliefHeader& header)
{
    TRecordFile file{std::string(name)};
    return ResetLogged(file, 1, ModeReadWrite) && BlockWriteLogged(file, &header, HeaderSize) == HeaderSize && CloseLogged(file);
}

bool ReliefFileHasData(std::string_view file) { return FileByteSize(file) > HeaderSize; }

bool RequireRelief()
{
    if (ReliefFileHasData(ReliefFileName)) return true;
    InfoBox(TextLines({3178, 6128, 6129}));
    return false;
}

void CheckReliefFileSanity()
{
    constexpr std::string_view setAside = "RELAR0.ERR";
    if (!ReliefFileHasData(ReliefFileName) || IsSaneReliefHeader(HeaderAsInFile(ReliefFileName))) return;
    RenameIfThere(ReliefFileName, setAside);
    EnsureFile(ReliefFileName);
    LogError(9944, "Fehler Reliefdatei!");
    InfoBox(GetProgramText(5812) + "\r\n" + ReliefFileName + " -> " + std::string(setAside));
}
