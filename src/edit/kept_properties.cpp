#include "edit/kept_properties.h"

#include "paths/hole_properties.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/object_properties.h"

namespace {

bool HasProperty(const TVectorRecord& start)   // other marks only make it stand out
{
    const auto isMark = [&](TCutOutMark mark) { return start.z == float(mark); };
    return start.kind == KindContour && (isMark(MarkInside) || isMark(MarkOutside) || isMark(MarkAsPath) || ObjectNumberOfZ(start.z) != NoObject);
}

std::string PointsOf(const TVectorArray& records, const TElementRange& range)
{
    TVectorArray element(records.begin() + range.first, records.begin() + range.last);
    if (element[0].kind == KindContour) element[0].z = 0;
    return std::string(BytesOf(element));
}

}  // namespace

void TKeptProperties::TakeFrom(TVectorArray& records)
{
    for (const auto& element : ElementsOf(records))
        if (const auto& start = records[element.first]; HasProperty(start)) properties.emplace(PointsOf(records, element), +start.z);
    ClearContourStartMarkers(records);
}

bool TKeptProperties::PutBack(TVectorArray& changed)
{
    if (properties.empty()) return true;
    auto left = properties;
    for (const auto& element : ElementsOf(changed)) {
        const auto before = left.find(PointsOf(changed, element));
        if (before == left.end()) continue;
        changed[element.first].z = before->second;
        left.erase(before);
    }
    if (!left.empty() && !mayBeLost) mayBeLost = AskYesNoTwoLines(GetProgramText(1018), GetProgramText(1019));
    return left.empty() || mayBeLost;
}
