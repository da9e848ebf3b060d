// What a command shows over the drawing until it ends: marks, arrows, what was picked. It is drawn again after every zoom,
// and the view is as before when it goes. A command that runs inside another has one of its own; the outer one comes back.
#pragma once
#include <functional>
#include <vector>

class TOverlay {
public:
    TOverlay();
    ~TOverlay();
    TOverlay(const TOverlay&) = delete;
    void Add(std::function<void()> draw);     // and draws it
    void Clear();                             // and draws the view as it is now
private:
    std::vector<std::function<void()>> drawn;
    TOverlay* outer;
};
