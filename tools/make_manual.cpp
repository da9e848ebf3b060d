// The help texts as one page for the browser, with the pictures of the commands.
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

std::string PictureOfCommand(int command)              // twice as fine as it shows
{
    const auto icon = CommandIcon(command);
    if (icon.empty() || !HasNamedBitmap(icon)) return {};
    Canvas canvas(48, 48);
    {
        const TDrawOn on(canvas);
        DrawNamedBitmap(0, 0, 48, 48, icon);
    }
    const auto file = std::filesystem::temp_directory_path() / "voxa-manual.png";
    std::string bytes;
    if (SaveCanvas(NameOfPath(file.string()), canvas)) ReadAll(NameOfPath(file.string()), bytes);
    std::filesystem::remove(file);
    return "<img alt=\"\" src=\"data:image/png;base64," + Base64(bytes) + "\">";
}

struct TPage { std::string contents, text; bool fixedPitch = false, partOpen = false; };

void EndFixedPitch(TPage& page)
{
    if (page.fixedPitch) page.text += "</pre>\n";
    page.fixedPitch = false;
}

void AddPart(TPage& page, const std::string& title)
{
    if (page.partOpen) page.contents += "</details>\n";
    page.contents += "<details><summary>" + title + "</summary>\n";
    page.text += "<h2>" + title + "</h2>\n";
    page.partOpen = true;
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
    page.contents += "<a href=\"#c" + first + "\">" + title + "</a>\n";
    page.text += "<h3 id=\"c" + first + "\">" + picture + title + "</h3>\n";
}

void AddLine(TPage& page, const std::string& line)
{
    const bool fixedPitch = line.starts_with('%');
    if (!fixedPitch) EndFixedPitch(page);
    if (line.empty() || line.starts_with('&')) return;
    const auto text = Escaped(std::string_view(line).substr(1));
    if (fixedPitch) page.text += (page.fixedPitch ? "" : "<pre>") + text + '\n';
    else if (line.starts_with('!')) page.text += "<h4>" + text + "</h4>\n";
    else if (line.starts_with('|')) page.text += "<p class=\"hint\">" + text + "</p>\n";
    else page.text += "<p>" + Escaped(line) + "</p>\n";
    page.fixedPitch = fixedPitch;
}

}  // namespace

int MakeManual(const std::string& help, const std::string& icons, const std::string& title, const std::string& target)
{
    ProgramFolder = NameOfPath(std::filesystem::path(icons).parent_path().string()) + '\\';
    std::ifstream in(help);
    if (!in) return Complain(help + " can't be read");
    TPage page;
    for (std::string line; std::getline(in, line);) {
        if (line.starts_with('#')) continue;
        if (line.starts_with("part ")) AddPart(page, Escaped(line.substr(5)));
        else if (line.starts_with("topic ")) AddTopic(page, line);
        else AddLine(page, line);
    }
    std::filesystem::create_directories(std::filesystem::path(target).parent_path());
    std::ofstream out(target);
    out << "<!DOCTYPE html>\n<html>\n<meta charset=\"utf-8\">\n<meta name=\"viewport\" content=\"width=device-width\">\n<title>" << title << "</title>\n<style>" << Style
        << "</style>\n<nav>\n<h1>" << title << "</h1>\n" << page.contents << "</details>\n</nav>\n<main>\n" << page.text << "</main>\n</html>\n";
    out.close();
    return out ? 0 : Complain(target + " can't be written");
}
