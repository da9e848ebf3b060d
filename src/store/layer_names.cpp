#include "store/layer_names.h"

#include <algorithm>
#include <cstring>

#include "services/file_handles.h"
#include "services/whole_files.h"

TLayerNames ReadLayerNames()
{
    TLayerNames names;
    const auto bytes = FileThere(LayerNamesFile) ? ReadWholeFile(LayerNamesFile) : "";
    std::memcpy(static_cast<void*>(names.data()), bytes.data(), std::min(bytes.size(), sizeof names));
    return names;
}

void NoteLayerName(int layer, std::string_view name)
{
    auto names = ReadLayerNames();
    names[size_t(layer)] = name;
    WriteWholeFile(LayerNamesFile, {reinterpret_cast<const char*>(names.data()), sizeof names});
}

std::string NameOfLayer(int layer) { return ReadLayerNames()[size_t(layer)].str(); }

bool IsNameOfLayer(std::string_view tool)
{
    return std::ranges::any_of(ReadLayerNames(), [&](const auto& name) { return name.str().starts_with(tool); });
}
