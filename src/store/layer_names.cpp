#include "store/layer_names.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/text.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/whole_files.h"

using TNames = std::array<TText<40>, LayerCount>;

static TNames ReadNames()
{
    TNames names;
    const auto bytes = FileThere(LayerNamesFile) ? ReadWholeFile(LayerNamesFile) : "";
    std::memcpy(static_cast<void*>(names.data()), bytes.data(), std::min(bytes.size(), sizeof names));
    return names;
}

void NoteLayerName(int layer, std::string_view name)
{
    auto names = ReadNames();
    names[size_t(layer)] = name;
    WriteWholeFile(LayerNamesFile, {reinterpret_cast<const char*>(names.data()), sizeof names});
}

std::string NameOfLayer(int layer) { return ReadNames()[size_t(layer)].str(); }
