#include "tools/element_classes.h"

#include <algorithm>
#include <cmath>

#include "services/error_reporter.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"

namespace {

class TClassifier {
public:
    TElementClasses found;

    void take(const TVectorRecord& r, int separateLines)
    {
        if (r.kind == KindContour) {
            finish();
            start = last = r;
            points = 0;
        } else if (r.kind == KindPoint || (r.kind == KindLine && separateLines == LinesCountAsPoints)) {
            last = r;
            points++;
        }
    }

    void finish()
    {
        if (start.kind != KindContour || points == 0) return;
        const int number = ObjectNumberOfZ(start.z);
        if (points == 1 && last.x == start.x && last.y == start.y) {
            found.Classes |= SinglePoints;
            if (number != NoObject) found.Object = number;
            return;
        }
        found.Classes |= SamePoint(start, last) ? ClosedContours : OpenPaths;
        if (found.Classes != ClosedContours && found.Classes != OpenPaths) return;
        const float mark = std::nearbyint(start.z);
        if (mark == -1 || mark == -2 || mark == -4) found.Object = int(mark);
        else if (number != NoObject) found.Object = number;
    }

private:
    TVectorRecord start, last;
    int points = 0;
};

}  // namespace

TElementClasses ClassifyPathElements(std::string_view name, int separateLines)
{
    auto records = ReadVectorFile(name);
    if (separateLines == LinesAreUnsuitable && std::ranges::count(records, KindLine, &TVectorRecord::kind) > 0) return {};
    PenUpPointsToStarts(records);
    TClassifier classifier;
    for (const auto& r : records) classifier.take(r, separateLines);
    classifier.finish();
    return classifier.found;
}

void TellUnsuitable()
{
    constexpr int messageDepths = 1633;
    ErrorBoxText(FileHasLines(SelectionFile) ? TextLines({messageDepths, MessageUnsuitable}) : GetProgramText(MessageUnsuitable));
}

int SingleElementKind(std::string_view name)
{
    const auto records = ReadVectorFile(name);
    if (std::ranges::count(records, KindContour, &TVectorRecord::kind) > 1) return 0;
    return records.size() >= 4 ? 1 : records.size() == 2 ? 2 : 0;
}

bool AssignObjectProperty(TVectorArray& records, std::string_view code, std::string_view values)
{
    const auto lines = ReadAllObjectProperties();          // a number that stands for something else may have other elements
    const auto isOfKind = [&](float z) {
        const auto line = lines.find(ObjectNumberOfZ(z));
        return line != lines.end() && line->second.starts_with(code);
    };
    std::vector<TVectorRecord*> unnumbered;
    for (auto& r : records)
        if (r.kind == KindContour && !isOfKind(r.z)) unnumbered.push_back(&r);
    const auto numbers = FreeObjectNumbers(int(unnumbered.size()));
    if (numbers.size() < unnumbered.size()) return ErrorCode == 0 && Fail(ErrorTooManyContours);
    for (size_t i = 0; i < numbers.size(); i++) unnumbered[i]->z = ObjectNumberInZ(0, numbers[i]);

    std::vector<TObjectProperties> objects;
    for (const auto& r : records)
        if (r.kind == KindContour) objects.push_back({ObjectNumberOfZ(r.z), PropertyLine(code, values)});
    return WriteObjectProperties(objects);
}

bool AssignObjectProperty(std::string_view name, std::string_view code, std::string_view values, bool keepReliefBackup)
{
    auto records = ReadVectors(name);
    if (!records || !AssignObjectProperty(*records, code, values) || !WriteVectorFile(name, *records)) return false;
    for (const auto& r : *records)
        if (keepReliefBackup && r.kind == KindContour) KeepReliefObjectBackup(ObjectNumberOfZ(r.z));
    return true;
}
