// The manual as one page for the browser: its own chapters with their pictures, then the help texts with the commands' icons.
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <vector>

#include "make_data.h"
#include "platform/files.h"
#include "platform/picture.h"
#include "screen/menus.h"
#include "services/folders.h"
#include "ui/drawing.h"
#include "ui/icons.h"

namespace {

constexpr std::string_view Style = R"(
body { margin: 0; font: 16px/1.55 system-ui, "DejaVu Sans", sans-serif; color: #202830; background: #fff }
nav { position: fixed; inset: 0 auto 0 0; width: 290px; overflow: auto; background: #f2f5f8; border-right: 1px solid #d5dbe1; padding: 20px 0 }
nav h1 { font-size: 22px; margin: 0 24px 14px }
nav summary, nav a { display: block; padding: 4px 24px; color: inherit; text-decoration: none; cursor: pointer }
nav summary { font-weight: 600 }
nav details a { padding-left: 40px; font-size: 15px; color: #3c4853 }
nav a:hover, nav summary:hover { background: #dcebf9 }
main { margin-left: 290px; padding: 24px 56px 120px; max-width: 760px }
h2 { margin: 56px 0 8px; padding-bottom: 6px; border-bottom: 2px solid #005fb8 }
main > h2:first-child { margin-top: 0 }
h3 { margin: 34px 0 4px; display: flex; align-items: center; gap: 12px; scroll-margin-top: 16px }
h3 img { width: 24px; height: 24px }
h4 { margin: 18px 0 2px; color: #005fb8 }
p { margin: 6px 0 }
ol { margin: 6px 0; padding-left: 28px }
li { margin: 6px 0 }
figure { margin: 18px 0; color: #5a6570; font-size: 14px }
figure img { max-width: 100%; border: 1px solid #d5dbe1 }
p.hint { border-left: 3px solid #d37a1f; padding-left: 12px; color: #5a6570 }
pre { background: #f2f5f8; padding: 10px 14px; font: 14px/1.5 "DejaVu Sans Mono", monospace; overflow: auto }
@media (max-width: 900px) { nav { position: static; width: auto; border: 0 } main { margin: 0; padding: 16px } }
@media print { nav { display: none } main { margin: 0; max-width: none } h3 { break-after: avoid } }
)";

std::string Escaped(std::string_view text)
{
    std::string out;
    for (const char c : text) out += c == '&' ? "&amp;" : c == '<' ? "&lt;" : c == '>' ? "&gt;" : std::string(1, c);
    return out;
}

std::string Base64(const std::string& bytes)
{
    constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string out;
    for (size_t i = 0; i < bytes.size(); i += 3) {
        uint32_t three = 0;
        for (size_t k = 0; k < 3; k++) three = three << 8 | (i + k < bytes.size() ? uint8_t(bytes[i + k]) : 0);
        for (int k = 3; k >= 0; k--) out += size_t(3 - k) <= bytes.size() - i ? letters[three >> 6 * k & 63] : '=';
    }
    return out;
}

std::string ImageOf(const std::filesystem::path& png)  // empty when it can't be read
{
    std::string bytes;
    ReadAll(NameOfPath(png.string()), bytes);
    return bytes.empty() ? "" : "<img alt=\"\" src=\"data:image/png;base64," + Base64(bytes) + "\">";
}

std::string ScratchPicture;                            // beside the page, as several may be made at a time

std::string PictureOfCommand(int command)              // twice as fine as it shows
{
    const auto icon = CommandIcon(command);
    if (icon.empty() || !HasNamedBitmap(icon)) return {};
    TCanvas canvas(48, 48);
    {
        const TDrawOn on(canvas);
        DrawNamedBitmap(0, 0, 48, 48, icon);
    }
    const auto image = SaveCanvas(NameOfPath(ScratchPicture), canvas) ? ImageOf(ScratchPicture) : "";
    std::filesystem::remove(ScratchPicture);
    return image;
}

struct TPage {
    std::string contents, text;
    char block = 0;                                    // the mark of the lines that belong together
    int chapters = 0, steps = 0;
};

void EnterBlock(TPage& page, char mark)
{
    if (mark == page.block) return;
    page.text += page.block == '%' ? "</pre>\n" : page.block == '+' ? "</ol>\n" : "";
    page.text += mark == '%' ? "<pre>" : mark == '+' ? "<ol start=\"" + std::to_string(page.steps + 1) + "\">\n" : "";
    page.block = mark;
}

void AddPart(TPage& page, const std::string& title)
{
    page.contents += (page.contents.empty() ? "<details open><summary>" : "</details>\n<details><summary>") + title + "</summary>\n";
    page.text += "<h2>" + title + "</h2>\n";
}

void AddHeading(TPage& page, const std::string& anchor, const std::string& picture, const std::string& title)
{
    page.contents += "<a href=\"#" + anchor + "\">" + title + "</a>\n";
    page.text += "<h3 id=\"" + anchor + "\">" + picture + title + "</h3>\n";
}

void AddTopic(TPage& page, const std::string& line)    // "topic 38 39: Title"
{
    const auto colon = std::min(line.find(": "), line.size());
    const auto title = Escaped(std::string_view(line).substr(std::min(colon + 2, line.size())));
    std::istringstream numbers(line.substr(6, colon - 6));
    std::string first, picture;
    for (std::string number; numbers >> number;) {
        if (first.empty()) first = number;
        if (picture.empty()) picture = PictureOfCommand(std::atoi(number.c_str()));
    }
    AddHeading(page, 'c' + first, picture, title);
}

void AddChapter(TPage& page, const std::string& title)
{
    page.steps = 0;
    AddHeading(page, "chapter" + std::to_string(++page.chapters), "", title);
}

bool AddFigure(TPage& page, const std::filesystem::path& folder, const std::string& line)      // "@file.png Caption"
{
    const auto blank = std::min(line.find(' '), line.size());
    const auto image = ImageOf(folder / line.substr(1, blank - 1));
    page.text += "<figure>" + image + "<figcaption>" + Escaped(line.substr(blank)) + "</figcaption></figure>\n";
    return !image.empty();
}

void AddLine(TPage& page, const std::string& line)
{
    if (line.empty() || line.starts_with('&') || line.starts_with('$')) return;
    const auto text = Escaped(std::string_view(line).substr(1));
    switch (line[0]) {
    case '%': page.text += text + '\n'; break;
    case '+': page.text += "<li>" + text + "</li>\n", page.steps++; break;
    case '!': page.text += "<h4>" + text + "</h4>\n"; break;
    case '|': page.text += "<p class=\"hint\">" + text + "</p>\n"; break;
    default: page.text += "<p>" + Escaped(line) + "</p>\n";
    }
}

int AddSource(TPage& page, const std::filesystem::path& source)
{
    std::ifstream in(source);
    if (!in) return Complain(source.string() + " can't be read");
    for (std::string line; std::getline(in, line);) {
        if (line.starts_with('#')) continue;
        EnterBlock(page, line[0]);
        if (line.starts_with("part ")) AddPart(page, Escaped(line.substr(5)));
        else if (line.starts_with("topic ")) AddTopic(page, line);
        else if (line.starts_with("chapter ")) AddChapter(page, Escaped(line.substr(8)));
        else if (!line.starts_with('@')) AddLine(page, line);
        else if (!AddFigure(page, source.parent_path(), line)) return Complain(source.string() + ": no picture for " + line);
    }
    EnterBlock(page, 0);
    return 0;
}

}  // namespace

int MakeManual(const std::string& chapters, const std::string& help, const std::string& icons, const std::string& title, const std::string& target)
{
    ProgramFolder = NameOfPath(std::filesystem::path(icons).parent_path().string()) + '\\';
    std::filesystem::create_directories(std::filesystem::path(target).parent_path());
    ScratchPicture = std::filesystem::absolute(target + ".png").string();
    TPage page;
    if (AddSource(page, chapters) != 0 || AddSource(page, help) != 0) return 1;
    std::ofstream out(target);
    out << "<!DOCTYPE html>\n<html>\n<meta charset=\"utf-8\">\n<meta name=\"viewport\" content=\"width=device-width\">\n"
        << "<title>" << title << "</title>\n<style>" << Style << "</style>\n"
        << "<nav>\n<h1>" << title << "</h1>\n" << page.contents << "</details>\n</nav>\n<main>\n" << page.text << "</main>\n</html>\n";
    out.close();
    return out ? 0 : Complain(target + " can't be written");
}
