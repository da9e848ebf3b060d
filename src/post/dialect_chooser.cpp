#include "post/dialect_chooser.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

#include "platform/form.h"
#include "post/dialects.h"
#include "services/program_texts.h"

namespace {

class TDialectForm {
public:
    TDialectForm();
    int Run() { return form.Run() ? chosen : -1; }

private:
    TForm form{390, 446, "DIN/ISO - Filter"};
    TDinIsoSettings settings = ReadDinIsoSettings();
    std::vector<int> order = std::vector<int>(DialectCount);       // the dialect of each line
    int list = 0, name = 0, byNumber = 0, byName = 0;
    int chosen = -1;

    void Fill(bool sorted);
    void Choose();
};

TDialectForm::TDialectForm()
{
    form.Label({10, 5, 210, 20}, "Name");
    list = form.List({5, 25, 260, 395}, {}, [this] { Choose(); }, [this] { form.Close(1); });
    name = form.Label({10, 405, 260, 430}, "");
    byNumber = form.Button({276, 25, 382, 82}, "#", [this] { Fill(false); });
    byName = form.Button({276, 88, 382, 145}, "abc...", [this] { Fill(true); });
    form.Button({276, 273, 382, 330}, "OK", [this] { form.Close(1); }, true);
    form.Button({276, 336, 382, 393}, "Esc", [this] { form.Close(0); });
    Fill(false);
}

void TDialectForm::Fill(bool sorted)
{
    std::iota(order.begin(), order.end(), 0);
    const auto key = [this](int dialect) { return std::pair(UpperCaseGerman(DialectName(settings, dialect)), dialect); };
    if (sorted) std::ranges::sort(order, {}, key);

    std::vector<std::string> names;
    for (int dialect : order) names.push_back(DialectName(settings, dialect));
    form.SetLines(list, names);
    form.Enable(byNumber, sorted);
    form.Enable(byName, !sorted);
    form.SetText(name, "");
    form.Focus(list);                          // where typing finds a name
    chosen = -1;
}

void TDialectForm::Choose()
{
    const int line = form.Selected(list);
    if (line < 0) return;
    chosen = order[line];
    form.SetText(name, DialectName(settings, chosen));
}

}  // namespace

int RunDialectChooser() { return TDialectForm().Run(); }
