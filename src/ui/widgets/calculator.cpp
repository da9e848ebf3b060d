#include "ui/widgets/calculator.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <utility>

#include "services/number_format.h"
#include "services/number_input.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"

namespace {

enum TCalcKey : char {                         // digits and operators stand for themselves
    KeySquare = 'q', KeyRoot = 'w', KeyInverse = 'i', KeySign = 'n',
    KeySin = 's', KeyCos = 'c', KeyTan = 't', KeyArcSin = 'S', KeyArcCos = 'C', KeyArcTan = 'T', KeyAngle = 'g', KeyPi = 'p',
    KeyStore = 'M', KeyRecall = 'R', KeyClear = 'L', KeyBack = 'b', KeyBlank = ' ', KeyLeave = 'E', KeyAccept = 'k', KeyUnknown = 0,
};

constexpr size_t TapeLength = 46;
constexpr std::string_view NumberCharacters = "0123456789-.E";
constexpr float AlmostZero = 0.0000001f;

std::string CalcNumber(float x)
{
    constexpr struct { double above; int decimals; } steps[] = {
        {999999.999, 0}, {99999.999, 1}, {9999.999, 2}, {999.999, 3}, {99.999, 4}, {9.999, 5}, {0.999, 6}, {0.001, 7}, {-1, 8}};
    char text[64];
    if (!(std::abs(x) <= 9999999.999f)) std::snprintf(text, sizeof text, "%16E", double(x));
    else {
        const auto step = std::ranges::find_if(steps, [x](const auto& s) { return std::abs(x) > s.above; });
        std::snprintf(text, sizeof text, "%8.*f", step->decimals, double(x));
    }
    return std::string(text).substr(0, 20);
}

float ArcSin(float x)                          // beyond 1 only the fraction counts
{
    if (std::abs(x) > 1) x -= std::trunc(x);
    const float root = std::sqrt(1 - x * x);
    return std::atan(x / (root == 0 ? AlmostZero : root));
}

class TCalculator {
public:
    std::string tape = std::string(TapeLength, ' ');
    bool degrees = true;

    TCalculator() { Clear(); pending = 0; }
    void Press(char key);
    std::string Result() const
    {
        const auto read = Operand();
        if (read.error) return {};
        const auto shown = TrimLeadingBlanks(CalcNumber(read.value));
        return shown.find('E') == shown.npos ? shown : RealToText(0, 0, read.value);      // fields read no exponents
    }
    bool HasPending() const { return !firstOperand; }

private:
    float accumulator = 0, memory = 0;
    char pending = 0;                          // an operator, or the function pressed last
    bool newNumber = true, resultShown = false, firstOperand = true, pointTyped = false;

    size_t OperandStart() const
    {
        auto last = tape.find_last_not_of(NumberCharacters);
        if (last != std::string::npos && last > 0 && tape.compare(last - 1, 2, "E+") == 0) last = tape.find_last_not_of(NumberCharacters, last - 1);
        return last == std::string::npos ? 0 : last + 1;
    }
    TNumberRead<float> Operand() const
    {
        TNumberRead<float> read{};
        const char* const end = tape.data() + tape.size();
        const auto [stop, error] = std::from_chars(tape.data() + OperandStart(), end, read.value);
        read.error = error != std::errc() || stop != end;
        return read;
    }
    void Append(std::string_view text) { tape = (tape + std::string(text)).substr(text.size()); }
    void ShiftRight() { tape = " " + tape.substr(0, TapeLength - 1); }
    bool EndsWithZero() const { return tape.ends_with(" 0"); }

    void Clear();
    void StartNumber();
    void Type(char key);
    void Apply(float operand);
    void Operator(char key);
    void Equals();
    void Function(char key);
};

void TCalculator::Clear()
{
    tape = " Merowa" + std::string(TapeLength - 8, ' ') + "0";
    accumulator = memory = 0;
    newNumber = firstOperand = true;
    resultShown = pointTyped = false;
}

void TCalculator::StartNumber()
{
    if (newNumber) tape.assign(TapeLength, ' ');
    if (resultShown) {
        Append(" \xBA ");
        accumulator = 0;
        pending = 0;
        firstOperand = true;
        pointTyped = false;
    }
    newNumber = resultShown = false;
}

void TCalculator::Type(char key)
{
    StartNumber();
    if (key == '.' && std::exchange(pointTyped, true)) return;
    if (key == '0' && EndsWithZero()) return;
    if (key != '0' && key != '.' && EndsWithZero()) tape.back() = key;
    else Append({&key, 1});
}

void TCalculator::Apply(float operand)
{
    switch (pending) {
    case '+': accumulator += operand; break;
    case '-': accumulator -= operand; break;
    case '*': accumulator *= operand; break;
    case ':': accumulator /= operand == 0 ? AlmostZero : operand; break;
    }
}

void TCalculator::Operator(char key)
{
    const auto operand = Operand();
    if (operand.error) return;
    if (firstOperand) accumulator = operand.value;
    else Apply(operand.value);
    const char shown[] = {' ', key, ' '};
    Append({shown, 3});
    pending = key;
    firstOperand = newNumber = resultShown = pointTyped = false;
}

void TCalculator::Equals()
{
    const auto operand = Operand();
    if (operand.error || pending == 0) return;
    Apply(operand.value);
    Append(" = ");
    Append(TrimLeadingBlanks(CalcNumber(accumulator)));
    resultShown = firstOperand = true;
    newNumber = false;
}

void TCalculator::Function(char key)
{
    const auto operand = Operand();
    const float first = accumulator, x = operand.error ? 0 : operand.value, toRadians = degrees ? 3.14159265f / 180 : 1;
    const auto number = TrimLeadingBlanks(CalcNumber(x));
    std::string text;
    switch (key) {
    case KeySign: accumulator = -x; break;
    case KeySquare: accumulator = x * x; text = "x\xFD="; break;
    case KeyRoot: accumulator = std::sqrt(std::abs(x)); text = "sqr(" + number + ")="; break;
    case KeyInverse: accumulator = 1 / (x == 0 ? AlmostZero : x); text = "1/" + number + "="; break;
    case KeySin: accumulator = std::sin(x * toRadians); text = "sin(" + number + ")="; break;
    case KeyCos: accumulator = std::cos(x * toRadians); text = "cos(" + number + ")="; break;
    case KeyTan: accumulator = std::cos(x * toRadians) == 0 ? 0 : std::tan(x * toRadians); text = "tan(" + number + ")="; break;
    case KeyArcSin: accumulator = ArcSin(x) / toRadians; text = "asin(" + number + ")="; break;
    case KeyArcCos: accumulator = (3.14159265f / 2 - ArcSin(x)) / toRadians; text = "acos(" + number + ")="; break;
    case KeyArcTan: accumulator = std::atan(x) / toRadians; text = "atan(" + number + ")="; break;
    }
    const auto before = newNumber ? std::string() : tape.substr(0, OperandStart());
    tape = std::string(TapeLength, ' ') + before + text + TrimLeadingBlanks(CalcNumber(accumulator));
    tape = tape.substr(tape.size() - TapeLength);
    resultShown = true;
    newNumber = false;
    if (firstOperand) pending = key;
    else accumulator = first;                  // its operator still waits, for this result
}

void TCalculator::Press(char key)
{
    switch (key) {
    case '0': case '1': case '2': case '3': case '4': case '5': case '6': case '7': case '8': case '9': case '.': return Type(key);
    case '+': case '-': case '*': case ':': return Operator(key);
    case '=': return Equals();
    case KeyClear: return Clear();
    case KeyAngle: degrees = !degrees; return;
    case KeyBlank: return Append(" ");
    case KeyBack:
        if (NumberCharacters.find(tape.back()) == std::string_view::npos) return;
        if (tape.back() == '.') pointTyped = false;
        return ShiftRight();
    case KeyPi:
        if (EndsWithZero()) tape.assign(TapeLength, ' ');
        StartNumber();
        return Append("3.1415926536");
    case KeyStore:
        if (const auto operand = Operand(); !operand.error) memory = operand.value;
        return;
    case KeyRecall:
        StartNumber();
        return Append(" RCL" + CalcNumber(memory));
    default: return Function(key);
    }
}

struct TCalcButton { const char* caption; char key; };
constexpr TCalcButton Buttons[4][9] = {        // four narrow ones, then five wide ones
    {{"1", '1'}, {"2", '2'}, {"3", '3'}, {"+", '+'}, {"x\xFD", KeySquare}, {"sin", KeySin}, {"asin", KeyArcSin}, {"STO", KeyStore}, {"", KeyBlank}},
    {{"4", '4'}, {"5", '5'}, {"6", '6'}, {"-", '-'}, {"sqr(x)", KeyRoot}, {"cos", KeyCos}, {"acos", KeyArcCos}, {"RCL", KeyRecall}, {"Clr", KeyClear}},
    {{"7", '7'}, {"8", '8'}, {"9", '9'}, {"*", '*'}, {"1/X", KeyInverse}, {"tan", KeyTan}, {"atan", KeyArcTan}, {"", KeyBlank}, {"Esc", KeyLeave}},
    {{"0", '0'}, {".", '.'}, {"\xF1", KeySign}, {":", ':'}, {"=", '='}, {"\xF8/rad", KeyAngle}, {"pi", KeyPi}, {"", KeyBlank}, {"OK", KeyAccept}},
};
constexpr struct { int key; char pressed; } TypedKeys[] = {
    {',', '.'}, {'/', ':'}, {8, KeyBack}, {'S', KeyBack}, {25, KeyClear}, {'T', KeyTan}, {'C', KeyCos}, {'G', KeyAngle}, {248, KeyAngle},
    {'M', KeyStore}, {'R', KeyRecall}, {';', KeyAccept}, {27, KeyLeave}};
constexpr struct { int key; char pressed; } ExtendedKeys[] = {         // Alt and a letter, by scan code
    {31, KeyArcSin}, {46, KeyArcCos}, {20, KeyArcTan}, {25, KeyPi}, {16, KeySquare}, {17, KeyRoot}, {120, KeyInverse}, {47, KeySign},
    {19, KeyAccept}, {KeyF1, KeyAccept}, {KeyDelete, KeyBack}, {KeyHome, KeyAngle}, {KeyRight, KeyStore}, {KeyF3, '='}};

TScreenRegion ButtonRegion(const TPopupWindowRecord& window, int row, int column)
{
    const int x = window.X1 + (column < 4 ? 6 + 28 * column : 118 + 60 * (column - 4)), y = window.Y1 + 43 + 29 * row;
    return {true, x, y, x + (column < 4 ? 20 : 52), y + 22};
}

char KeyOf(const TFieldInput& input, const TPopupWindowRecord& window, const TCalculator& calculator)
{
    if (input.Mouse == MouseRight || UiInterrupt == InterruptLeaves) return KeyLeave;
    if (input.Mouse == MouseLeft) {
        for (int row = 0; row < 4; row++)
            for (int column = 0; column < 9; column++)
                if (ButtonRegion(window, row, column).Contains(MouseX, MouseY)) return Buttons[row][column].key;
        return KeyUnknown;
    }
    if (input.Extended) {
        const auto found = std::ranges::find(ExtendedKeys, input.Key, [](const auto& k) { return k.key; });
        return found == std::end(ExtendedKeys) ? char(KeyUnknown) : found->pressed;
    }
    if (input.Key == '\r') return calculator.HasPending() ? '=' : char(KeyAccept);
    const int upper = input.Key >= 'a' && input.Key <= 'z' ? input.Key - 32 : input.Key;
    const auto found = std::ranges::find(TypedKeys, upper, [](const auto& k) { return k.key; });
    if (found != std::end(TypedKeys)) return found->pressed;
    return upper > 0 && std::string_view("0123456789.+-*:=").find(char(upper)) != std::string_view::npos ? char(upper) : char(KeyUnknown);
}

void DrawTape(const TPopupWindowRecord& window, const TCalculator& calculator)
{
    DrawSunkenBox(window.X1 + 6, window.Y1 + 12, window.X2 - 6, window.Y1 + 34);
    SetPenRGB(AccentColor);
    SetPenTextRGB(AccentColor);
    DrawTextXY(window.X1 + 11, window.Y1 + 18, calculator.degrees ? "\xF8" : "rad");
    SetPenColor(ColorBlack);
    DrawTextXY(window.X1 + 38, window.Y1 + 18, calculator.tape);
}

void DrawCalculator(const TPopupWindowRecord& window, const TCalculator& calculator)
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, "");
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 9; column++) {
            const int fill = column < 3 ? int(ColorWhite) : int(ColorLightGrey);
            DrawCaptionButton(Buttons[row][column].caption, ButtonRegion(window, row, column), fill, ColorBlack, false);
        }
    DrawTape(window, calculator);
}

}  // namespace

std::string PocketCalculator()
{
    const TModalScreen modal(false);
    TCalculator calculator;
    TPopupWindowRecord window(0, 416, 0, 162);
    const auto draw = [&] { DrawCalculator(window, calculator); };
    OpenPopupWindowSlot(draw, window);
    draw();
    WaitMouseRelease();
    char key = KeyUnknown;
    while (key != KeyLeave && key != KeyAccept) {
        key = KeyOf(ReadFieldInput(), window, calculator);
        if (key == KeyUnknown || key == KeyLeave || key == KeyAccept) continue;
        calculator.Press(key);
        DrawTape(window, calculator);
        WaitMouseRelease();
    }
    ClearKeyBuffer();
    return key == KeyAccept ? calculator.Result() : "";
}
