#include "services/parameter_store.h"

#include <cstring>
#include <string>
#include <utility>

#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_file.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "shell/parameter_defaults.h"

void (*ApplySettingsProc)() = nullptr;

namespace {

constexpr int StoreSize = ParamOffset(ParamBlockCount);
constexpr std::string_view StoreFile = ParamFileName, NewFile = "VoxaBak.PAR", PreviousFile = "VoxaAlt.PAR";

constinit char Store[StoreSize] = {};
constinit bool StoreIsUnread = false;            // the file is there and can't be read: nothing may take its place
constinit char OnDisk[StoreSize] = {};
constinit bool FileIsGeneration = false;         // it is as it was read or saved; what KeepParams writes in between is none

char* Block(int block, size_t size)
{
    assert(block >= 0 && block < ParamBlockCount && size <= size_t(ParamBlockSizes[block]));
    return Store + ParamOffset(block);
}

// A store of another size belongs to another version or was cut. It holds the user's tools, so it is kept.
void PutFileAside()
{
    std::string name = "VoxaOld.PAR";
    for (int i = 2; FileThere(name); i++) name = "VoxaOld" + std::to_string(i) + ".PAR";
    RenameFileLogged(StoreFile, name);
}

bool WriteAndCompare()
{
    const std::string_view bytes(Store, StoreSize);
    return WriteWholeFile(NewFile, bytes) && ReadWholeFile(NewFile) == bytes;
}

// The old file is copied, not renamed: at no moment is there no "Voxa.PAR".
void KeepGeneration()
{
    if (std::exchange(FileIsGeneration, false) && FileByteSize(StoreFile) == StoreSize) CopyFileBytes(StoreFile, PreviousFile);
}

bool ReplaceStoreFile()
{
    KeepGeneration();
    FileIsGeneration = RenameFileLogged(NewFile, StoreFile);
    if (FileIsGeneration) std::memcpy(OnDisk, Store, StoreSize);
    return FileIsGeneration;
}

}  // namespace

void GetParam(int block, void* to, size_t size) { std::memcpy(to, Block(block, size), size); }
void PutParam(int block, const void* from, size_t size) { std::memcpy(Block(block, size), from, size); }

std::string AllParams() { return {Store, StoreSize}; }
void PutAllParams(std::string_view bytes) { bytes.copy(Store, StoreSize); }
bool MayReplaceParamFile() { return !StoreIsUnread; }

void OpenParameterStore()
{
    const int64_t size = FileByteSize(StoreFile);
    std::string bytes;
    if (size == StoreSize) {
        bytes = ReadWholeFile(StoreFile);
        StoreIsUnread = bytes.size() != size_t(StoreSize);
    } else {
        StoreIsUnread = false;
        if (size > 0) PutFileAside();
    }

    FileIsGeneration = bytes.size() == size_t(StoreSize);
    if (!FileIsGeneration) bytes.assign(StoreSize, 0);
    std::memcpy(OnDisk, bytes.data(), StoreSize);
    std::memcpy(Store, bytes.data(), StoreSize);
    if (!FileIsGeneration) SetAllParamDefaults();
    if (ApplySettingsProc) ApplySettingsProc();
}

bool SaveParamFile()
{
    for (int attempt = 0; attempt < 3 && !StoreIsUnread; attempt++)
        if (WriteAndCompare() && ReplaceStoreFile()) return true;
    InfoBox(TextLines({3129, 3130}));
    return false;
}

void KeepParams()
{
    if (StoreIsUnread || std::memcmp(OnDisk, Store, StoreSize) == 0) return;
    KeepGeneration();
    auto out = WriteNewFile(StoreFile);
    Put(out, std::string_view(Store, StoreSize));
    if (FinishFile(out, false)) std::memcpy(OnDisk, Store, StoreSize);
}

TPathOutput PathOutputMode() { return TPathOutput(GetParam(OutputBlock).PathOutputMode); }

void SetPathOutputMode(TPathOutput mode)
{
    auto settings = GetParam(OutputBlock);
    settings.PathOutputMode = uint8_t(mode);
    PutParam(OutputBlock, settings);
}
