#include "reliefobjects/object_layer.h"

#include <algorithm>
#include <iterator>

#include "reliefobjects/object_model.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/undo.h"

namespace {

TVectorArray RecordsOf(std::string_view file) { return FileThere(file) ? ReadVectors(file).value_or(TVectorArray()) : TVectorArray(); }

}  // namespace

std::span<const TVectorRecord> TObjectLayer::element(size_t index) const
{
    return std::span(records).subspan(objects[index].first, objects[index].end - objects[index].first);
}

std::unique_ptr<TReliefObject> TObjectLayer::load(size_t index) const
{
    const auto line = lines.find(objects[index].number);
    return line == lines.end() ? nullptr : LoadReliefObject(element(index), line->second);
}

std::vector<TObjectPlace> FindObjects(const TVectorArray& records)
{
    std::vector<TObjectPlace> objects;
    int current = NoObject;
    for (size_t i = 0; i < records.size(); i++) {
        const auto& r = records[i];
        if (StartsElement(r.kind)) {
            const int number = r.kind == KindContour ? ObjectNumberOfZ(r.z) : NoObject;
            if (number != NoObject && number != current) objects.push_back({number, i, i});
            current = number;
        }
        if (current != NoObject && (r.kind == KindContour || ContinuesElement(r.kind))) objects.back().end = i + 1;
    }
    return objects;
}

TObjectLayer ReadObjectLayer(int layer)
{
    TObjectLayer read{RecordsOf(LayerFileName(layer)), {}, ReadAllObjectProperties()};
    read.objects = FindObjects(read.records);
    return read;
}

TVectorArray WithElements(const TObjectLayer& layer, const std::function<std::span<const TVectorRecord>(size_t index)>& elementAt)
{
    TVectorArray records;
    const auto* done = layer.records.data();
    for (size_t i = 0; i < layer.objects.size(); i++) {
        const auto element = elementAt(i);
        records.insert(records.end(), done, layer.records.data() + layer.objects[i].first);
        Append(records, element);
        done = layer.records.data() + layer.objects[i].end;
    }
    records.insert(records.end(), done, layer.records.data() + layer.records.size());
    return records;
}

TVectorArray WithElement(const TObjectLayer& layer, size_t index, std::span<const TVectorRecord> element)
{
    return WithElements(layer, [&](size_t i) { return i == index ? element : layer.element(i); });
}

bool ChangeObjects(const TObjectChange& change)
{
    std::vector<TFileContent> files{VectorsAs(LayerFileName(ReliefObjectLayer), change.layer)};
    if (change.takenFromPool > 0 || !change.givenToPool.empty()) {
        auto pool = RecordsOf(PoolFile);
        pool.resize(pool.size() - std::min(change.takenFromPool, pool.size()));
        Append(pool, change.givenToPool);
        files.push_back(VectorsAs(PoolFile, pool));
    }
    if (!change.lines.empty()) std::ranges::move(FilesWithProperties(change.lines), std::back_inserter(files));
    if (ErrorCode > 0) return false;          // a layer that couldn't be read isn't an empty one

    TakeUndoSnapshot(UndoObjectLayer | UndoReliefFile);
    const bool done = ReplaceFiles(files);
    if (!done) ErrorBox(MessageShortWrite);
    UpdateLayerCount(ReliefObjectLayer);
    return done;
}
