#include "ui/forms/news.h"

#include <algorithm>

#include "platform/download.h"
#include "platform/form.h"
#include "platform/picture.h"
#include "services/file_handles.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/web_server.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr int LastPicture = 5;
constexpr int Width = 550, PictureHeight = 410, Height = 454;
constexpr int64_t LargestPicture = 8 << 20;

std::string PictureFile() { return ProgramFolder + "QMedia\\MerowaW.jpg"; }
std::string PictureAddress(int number) { return ServerAddress() + "/ruup/MerowaW0" + std::to_string(number) + ".jpg"; }

// The start waits for the first one, but not long.
bool FetchFirstPicture()
{
    ForceFolders(ProgramFolder + "QMedia");
    return Download(PictureAddress(0), PictureFile(), {.bytes = LargestPicture, .milliseconds = 2000});
}

int NextPicture() { return std::clamp<int>(GetParam(OutputBlock).NewsPicture, 1, LastPicture); }

void CountPicture()
{
    auto settings = GetParam(OutputBlock);
    settings.NewsPicture = int16_t(NextPicture() % LastPicture + 1);
    PutParam(OutputBlock, settings);
}

void PaintNews(TCanvas& canvas, const TCanvas& picture)
{
    const TDrawOn here(canvas);
    if (!picture.Empty()) canvas.Stretch(picture, {0, 0, picture.Width(), picture.Height()}, {0, 0, canvas.Width(), canvas.Height()});
    else DrawNamedBitmap((canvas.Width() - 194) / 2, (canvas.Height() - 120) / 2, 194, 120, "Logo");
}

// While the user looks at this picture, the one for the next start takes its file's place.
void ShowPicture(const TCanvas& picture)
{
    const TModalScreen modal;
    TDownload next(PictureAddress(NextPicture()), PictureFile(), {.bytes = LargestPicture});
    TForm form(Width, Height, GetProgramText(1153) + ' ' + ProductName());
    form.PaintBox({0, 0, Width, PictureHeight}, [&](TCanvas& canvas) { PaintNews(canvas, picture); });
    form.Button({16, PictureHeight + 9, 180, Height - 9}, GetProgramText(4329), [] { OpenServerPage("/ANGEBOTE.HTM"); });
    form.Focus(form.Button({Width - 126, PictureHeight + 9, Width - 16, Height - 9}, "OK", [&] { form.Close(1); }, true));
    form.Run();
    if (next.State() != TDownload::Running) CountPicture();
}

}  // namespace

void ShowNewsWindow()
{
    if (ServerAddress().empty()) return;
    if (!FileThere(PictureFile()) && !FetchFirstPicture()) return;
    ShowPicture(LoadPreviewPicture(PictureFile()).canvas);
    ClearKeyBuffer();
}
