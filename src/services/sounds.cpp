#include "services/sounds.h"

#include "platform/system.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"

namespace {

constexpr struct { int event; std::string_view file; } Sounds[] = {
    {SoundStart, "StartAuf.wav"},
    {SoundAbout, "InfoSFT.wav"},
    {SoundFanfare, "InfoFanfare.wav"},
    {SoundEnd, "EndeBYE.wav"},
};

std::string LastSound;

bool PlayWaveFile(std::string_view file)
{
    if (!StartSound(DataFolder + "QMedia\\" + std::string(file))) return false;
    LastSound = file;
    return true;
}

}  // namespace

bool SoundsAllowed() { return GetParam(ViewBlock).SoundMode != 3; }

bool PlaySoundEvent(int event)
{
    if (!SoundsAllowed()) return false;
    if (event == SoundReplay) return !LastSound.empty() && PlayWaveFile(std::string(LastSound));
    if (event == SoundStop) {
        EndSound();
        return !LastSound.empty();
    }
    for (const auto& sound : Sounds)
        if (sound.event == event) return PlayWaveFile(sound.file);
    return false;
}
