// A few soft bell tones, one after the other, as a wave file.
#include <cmath>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <numbers>
#include <sstream>
#include <vector>

#include "make_data.h"

namespace {

constexpr uint32_t Rate = 22050;                       // samples a second
constexpr double Step = 0.11, Ring = 0.4;              // seconds from tone to tone, and until one has died away

std::vector<int16_t> SamplesOf(const char* pitches)
{
    std::vector<int16_t> samples;
    std::istringstream list(pitches);
    size_t start = 0;
    for (double hertz; list >> hertz; start += size_t(Step * Rate)) {
        samples.resize(start + size_t(Ring * Rate));
        for (size_t i = 0; start + i < samples.size(); i++) {
            const double time = double(i) / Rate, loudness = std::min(time / 0.005, 1.0) * std::pow(1 - time / Ring, 3);
            samples[start + i] += int16_t(5000 * loudness * std::sin(2 * std::numbers::pi * hertz * time));
        }
    }
    return samples;
}

}  // namespace

int MakeSound(const char* pitches, const char* target)
{
    const auto samples = SamplesOf(pitches);
    const auto size = uint32_t(samples.size() * sizeof(int16_t));
    const struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        uint32_t fileRest;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        uint32_t formatSize = 16;
        uint16_t plainSamples = 1, channels = 1;
        uint32_t rate = Rate, bytesPerSecond = 2 * Rate;
        uint16_t bytesPerSample = 2, bits = 16;
        char data[4] = {'d', 'a', 't', 'a'};
        uint32_t dataSize;
    } header{.fileRest = 36 + size, .dataSize = size};
    static_assert(sizeof header == 44);

    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(target).parent_path(), ignored);
    std::ofstream out(target, std::ios::binary);
    out.write(reinterpret_cast<const char*>(&header), sizeof header).write(reinterpret_cast<const char*>(samples.data()), size).flush();
    return out ? 0 : Complain(std::string(target) + " can't be written");
}
