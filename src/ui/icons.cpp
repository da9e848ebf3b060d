#include "ui/icons.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <string>
#include <tuple>
#include <vector>

#include "platform/outline_picture.h"
#include "services/whole_files.h"
#include "ui/drawing.h"

namespace {

struct TIcon {
    int width = 16, height = 16;
    std::vector<TOutlineShape> shapes;
};

constexpr struct { char letter; uint32_t color; } Colors[] = {         // see data/icons.txt
    {'k', 0xFF36424F}, {'s', 0xFF98A4B0}, {'b', 0xFF1B6EC2}, {'r', 0xFFCB3A35}, {'g', 0xFF2B8A57}, {'o', 0xFFD37A1F}, {'v', 0xFF7A55B0},
    {'w', 0xFFFFFFFF}, {'p', 0xFFE3E8ED}, {'l', 0xFFC9E1F7}, {'y', 0xFFFFE7A3}, {'t', 0xFFE9D3B0}, {'m', 0xFFCDEBD8},
};

uint32_t ColorOfLetter(char letter)
{
    const auto found = std::ranges::find(Colors, letter, [](const auto& c) { return c.letter; });
    return found == std::end(Colors) ? 0 : found->color;
}

std::string LowerCase(std::string_view name)
{
    std::string lower(name);
    for (auto& c : lower)
        if (c >= 'A' && c <= 'Z') c = char(c - 'A' + 'a');
    return lower;
}

std::string_view Trimmed(std::string_view text)
{
    while (text.starts_with(' ')) text.remove_prefix(1);
    while (text.ends_with(' ') || text.ends_with('\r')) text.remove_suffix(1);
    return text;
}

std::string_view TakeUpTo(std::string_view& text, char end)
{
    const auto part = text.substr(0, text.find(end));
    text.remove_prefix(std::min(part.size() + 1, text.size()));
    return Trimmed(part);
}

struct TIconLine {
    std::string text;                          // "Name 64x48: shape | shape"
    TIcon icon;                                // made of it when it is wanted first
    bool made = false;
};

const TIcon* FindIcon(std::string_view name);

float TakeNumber(std::string_view& text, float otherwise)
{
    const auto word = TakeUpTo(text, ' ');
    std::from_chars(word.data(), word.data() + word.size(), otherwise);
    return otherwise;
}

void AddPicture(TIcon& icon, std::string_view text)        // "Name x y scale"
{
    const auto* other = FindIcon(TakeUpTo(text, ' '));
    const float x = TakeNumber(text, 0), y = TakeNumber(text, 0), scale = TakeNumber(text, 1);
    if (!other) return;
    for (auto shape : other->shapes) {
        shape.x = shape.x * scale + x;
        shape.y = shape.y * scale + y;
        shape.scale *= scale;
        icon.shapes.push_back(std::move(shape));
    }
}

void AddShape(TIcon& icon, std::string_view shape)
{
    const auto style = TakeUpTo(shape, ' ');
    if (style == "=") return AddPicture(icon, shape);
    if (style.size() < 2) return;
    TOutlineShape made{.path = std::string(shape), .line = ColorOfLetter(style[0]), .fill = ColorOfLetter(style[1])};
    for (const char c : style.substr(2))
        if (c == ':') made.dashed = true;
        else made.width = float(c - '0');
    icon.shapes.push_back(std::move(made));
}

TIcon MakeIcon(std::string_view line)
{
    TIcon icon;
    auto size = TakeUpTo(line, ':');
    TakeUpTo(size, ' ');
    if (const auto x = size.find('x'); x != std::string_view::npos) {
        std::from_chars(size.data(), size.data() + x, icon.width);
        std::from_chars(size.data() + x + 1, size.data() + size.size(), icon.height);
    }
    while (!line.empty()) AddShape(icon, TakeUpTo(line, '|'));
    return icon;
}

std::map<std::string, TIconLine>& IconFile()
{
    static auto lines = [] {
        std::map<std::string, TIconLine> found;
        const auto file = ReadWholeFile(ProgramFolder + "Icons.txt");
        for (std::string_view text = file; !text.empty();) {
            const auto line = TakeUpTo(text, '\n');
            if (!line.empty() && line.front() != '#') found[LowerCase(line.substr(0, line.find_first_of(" :")))].text = line;
        }
        return found;
    }();
    return lines;
}

const TIcon* FindIcon(std::string_view name)
{
    const auto found = IconFile().find(LowerCase(Trimmed(name)));
    if (found == IconFile().end()) return nullptr;
    auto& line = found->second;
    if (!line.made) {
        line.made = true;                      // before its shapes: a picture that refers to itself ends here
        line.icon = MakeIcon(line.text);
    }
    return &line.icon;
}

const TPicture& DrawnIcon(const TIcon& icon, int width, int height)
{
    static std::map<std::tuple<const TIcon*, int, int>, TPicture> drawn;
    const auto [place, isNew] = drawn.try_emplace({&icon, width, height});
    if (isNew) place->second = DrawOutlines(icon.shapes, icon.width, icon.height, width, height);
    return place->second;
}

uint32_t Blended(uint32_t below, const uint8_t* rgba, int opacity)
{
    const int alpha = rgba[3] * opacity / 255;
    const auto channel = [alpha](int from, int to) { return uint32_t((from * (255 - alpha) + to * alpha + 127) / 255); };
    return channel(int(below >> 16 & 255), rgba[0]) << 16 | channel(int(below >> 8 & 255), rgba[1]) << 8 | channel(int(below & 255), rgba[2]);
}

void DrawPicture(int x, int y, const TPicture& picture, int opacity)
{
    auto& target = DrawingTarget();
    const int left = x + target.Origin().x, top = y + target.Origin().y;
    const TRect shown = Intersection(target.Clip(), {left, top, left + picture.width, top + picture.height});
    if (shown.Empty()) return;
    for (int row = shown.top; row < shown.bottom; row++) {
        auto* pixels = target.Row(row);
        const auto* from = picture.pixels.data() + 4 * (size_t(row - top) * size_t(picture.width) + size_t(shown.left - left));
        for (int column = shown.left; column < shown.right; column++, from += 4)
            if (from[3] != 0) pixels[column] = Blended(pixels[column], from, opacity);
    }
    target.Touch(shown);
}

}  // namespace

bool HasNamedBitmap(std::string_view name) { return FindIcon(name) != nullptr; }

void DrawNamedBitmap(int x, int y, int width, int height, std::string_view name, int opacity)
{
    const auto* icon = FindIcon(name);
    if (icon && width > 0 && height > 0) DrawPicture(x, y, DrawnIcon(*icon, width, height), opacity);
}

void DrawSmoothShapes(int x, int y, int width, int height, std::span<const TOutlineShape> shapes)
{
    DrawPicture(x, y, DrawOutlines(shapes, width, height, width, height), 255);
}
