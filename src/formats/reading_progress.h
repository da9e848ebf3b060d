// While a TReadingProgress lives, the user sees how far the reader has come in the file, and can stop it with Esc.
// Without one, readers run to their end and touch no screen.
#pragma once
#include <string_view>

class TReadingProgress {
public:
    explicit TReadingProgress(std::string_view file);
    ~TReadingProgress();
    TReadingProgress(const TReadingProgress&) = delete;

    bool stopped() const { return stop != std::string_view::npos; }
    bool goesOn(std::string_view rest);

private:
    void show(size_t done);

    std::string_view file;
    size_t shown = std::string_view::npos;
    size_t stop = std::string_view::npos;     // a second pass over the file ends there, too
    bool ticking = false;
};

// For readers, at each of their steps. The rest is what is left of the file; without one the work is of unknown length.
bool LookAtReader(std::string_view rest);
inline bool ReadingGoesOn(size_t step, std::string_view rest = {})
{
    constexpr size_t stepsBetweenLooks = 8192;
    return step % stepsBetweenLooks != stepsBetweenLooks - 1 || LookAtReader(rest);
}
