#include "formats/reading_progress.h"

#include <utility>

#include "ui/progress.h"
#include "ui/widgets/fields.h"

static constinit TReadingProgress* Watching = nullptr;

TReadingProgress::TReadingProgress(std::string_view bytes) : file(bytes) { Watching = this; }

TReadingProgress::~TReadingProgress()
{
    Watching = nullptr;
    if (ticking || shown != std::string_view::npos) ClearProgressBox();
}

void TReadingProgress::show(size_t done)
{
    constexpr int whole = 1000;
    if (done < std::exchange(shown, done) || std::exchange(ticking, false)) ProgressStartIfOn(whole);
    ProgressUpdate(int(done * whole / file.size()));
}

bool TReadingProgress::goesOn(std::string_view rest)
{
    const size_t done = rest.empty() ? file.size() : file.size() - rest.size();
    if (stopped()) return done < stop;
    if (!rest.empty()) show(done);
    else if (!std::exchange(ticking, true)) ProgressStartIfOn(1);
    else ProgressTick();
    if (EscPressed()) stop = done;
    return !stopped();
}

bool LookAtReader(std::string_view rest) { return !Watching || Watching->goesOn(rest); }
