// The few sounds of the program. They play on their own while the program works.
#pragma once
#include <string_view>

enum TSoundEvent { SoundStop = -1, SoundReplay = 0, SoundStart = 10, SoundAbout = 20, SoundFanfare = 21, SoundEnd = 30 };
bool PlaySoundEvent(int event);           // false when sounds are off, the file is missing or the event unknown
bool SoundsAllowed();
