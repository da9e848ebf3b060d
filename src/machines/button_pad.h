// A window of buttons at the right edge, some of which repeat while they are held: what the dialogs that move a
// machine, or a mark along a job, step by step are made of.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "ui/widgets/popup_window.h"

constexpr int LargestJogStep = 13, LargestStep = 15;
float JogStepSize(int index);                 // millimetres

struct TPadButton {
    TScreenRegion Place;                      // within the window; one that isn't Used is grey and takes nothing
    std::string Caption, Icon;
    std::function<void()> Press;
    bool Repeats = false;
    bool Sunken = false;                      // stays so
};
TScreenRegion PadPlace(int x, int y, int width, int height, bool available = true);

class TButtonPad {
public:
    virtual ~TButtonPad() = default;

protected:
    TButtonPad(std::string_view caption, int width, int height, int room = 2);      // pixels that stay free below the top bar
    virtual std::vector<TPadButton> Buttons() = 0;            // as they are now
    virtual void DrawContents() = 0;          // all but the buttons
    virtual void HandleKey() = 0;             // LastKey, or NoKey on a turn without input
    virtual bool Cancels();                   // asks the user

    bool Run();                               // until Accept gives true, or the user cancels
    void Accept() { wasAccepted = true; }
    void Cancel() { wasCancelled = wasCancelled || Cancels(); }
    void Draw();
    void DrawStepGauge(const TScreenRegion& place, int step, int largest) const;
    void DrawFocus(const TScreenRegion& place) const;
    void AddStepButtons(std::vector<TPadButton>& buttons, const TScreenRegion& gauge, std::function<void(int by)> change) const;
    TScreenRegion OnScreen(const TScreenRegion& place) const;

private:
    void Click();

    const std::string windowTitle;
    const TModalScreen modal{false};
    TPopupWindowRecord window;
    bool wasAccepted = false, wasCancelled = false;
};
