// Compiled as C++17, as pdf.cpp is.
#include "platform/pdf_filters.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <vector>

#define POINTERHOLDER_TRANSITION 4
#include <qpdf/Pl_Flate.hh>
#include <qpdf/Pl_RunLength.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFStreamFilter.hh>

namespace {

using Bytes = std::vector<unsigned char>;

size_t Allowed = 0;
bool TooMuch = false;

class Counted : public Pipeline {
public:
    Counted() : Pipeline("unpacked", nullptr) {}
    void write(const unsigned char* data, size_t length) override
    {
        TooMuch = TooMuch || length > Allowed;
        if (TooMuch) throw std::runtime_error("unpacks to too much");
        Allowed -= length;
        bytes.insert(bytes.end(), data, data + length);
    }
    void finish() override {}
    Bytes bytes;
};

// --- the three ways to pack ----------------------------------------------------------------------

struct Parameters { int predictor = 1, colors = 1, bits = 8, columns = 1, earlyChange = 1; };

void PassThrough(Pipeline&& decoder, const Bytes& packed)
{
    decoder.write(packed.data(), packed.size());
    decoder.finish();
}

void Inflate(const Bytes& packed, Counted& out, const Parameters&) { PassThrough(Pl_Flate("flate", &out, Pl_Flate::a_inflate), packed); }
void ExpandRuns(const Bytes& packed, Counted& out, const Parameters&) { PassThrough(Pl_RunLength("runs", &out, Pl_RunLength::a_decode), packed); }

// Each code from 258 on stands for what an earlier one gave, and the byte behind that.
void ExpandLzw(const Bytes& packed, Counted& out, const Parameters& parameters)
{
    constexpr size_t clear = 256, end = 257, firstFree = 258;
    std::vector<size_t> starts;               // of what each code since the last clearing gave
    size_t bits = 0, bitCount = 0;
    for (const unsigned char byte : packed) {
        const size_t highest = end + starts.size() + size_t(parameters.earlyChange);
        const size_t width = highest >= 2048 ? 12 : highest >= 1024 ? 11 : highest >= 512 ? 10 : 9;
        bits = bits << 8 | byte;
        if ((bitCount += 8) < width) continue;
        const size_t code = bits >> (bitCount -= width) & ((size_t(1) << width) - 1);
        if (code == end) return;
        if (code == clear) {
            starts.clear();
            continue;
        }
        starts.push_back(out.bytes.size());
        if (code >= firstFree && code - firstFree + 1 >= starts.size()) throw std::runtime_error("unknown code");
        const size_t first = code < clear ? 0 : starts[code - firstFree], last = code < clear ? 0 : starts[code - firstFree + 1];
        for (size_t at = first; at <= last; at++) {
            const auto next = code < clear ? static_cast<unsigned char>(code) : out.bytes[at];
            out.write(&next, 1);
        }
    }
}

// --- rows that hold differences, as in PNG pictures; tables of objects are stored so -------------

int Predicted(int method, int left, int above, int aboveLeft)
{
    const auto miss = [&](int guess) { return std::abs(left + above - aboveLeft - guess); };
    const int nearest = miss(left) <= std::min(miss(above), miss(aboveLeft)) ? left : miss(above) <= miss(aboveLeft) ? above : aboveLeft;
    const int guesses[] = {0, left, above, (left + above) / 2, nearest};
    return method < 5 ? guesses[method] : 0;
}

Bytes WithoutPrediction(const Bytes& rows, const Parameters& p)
{
    constexpr int asInTiff = 2, fromTheLeft = 1;           // those rows don't begin with their method
    const size_t pixel = (size_t(p.colors) * size_t(p.bits) + 7) / 8, width = (size_t(p.colors) * size_t(p.bits) * size_t(p.columns) + 7) / 8;
    Bytes plain;
    for (size_t at = 0; at < rows.size();) {
        const int method = p.predictor == asInTiff ? fromTheLeft : rows[at++];
        for (size_t column = 0; column < width && at < rows.size(); column++) {
            const bool hasLeft = column >= pixel, hasAbove = plain.size() >= width;
            const auto back = [&](bool there, size_t distance) { return there ? plain[plain.size() - distance] : 0; };
            const int guess = Predicted(method, back(hasLeft, pixel), back(hasAbove, width), back(hasLeft && hasAbove, width + pixel));
            plain.push_back(static_cast<unsigned char>(rows[at++] + guess));
        }
    }
    return plain;
}

// --- as qpdf wants a filter ----------------------------------------------------------------------

using Unpack = void (*)(const Bytes& packed, Counted& out, const Parameters&);

class Filter : public QPDFStreamFilter, Pipeline {
public:
    explicit Filter(Unpack how) : Pipeline("packed", nullptr), unpack(how) {}

    bool setDecodeParms(QPDFObjectHandle given) override
    {
        const auto take = [&](const char* key, int& value, int least, int most) {
            if (given.isDictionary() && given.getKey(key).isInteger()) value = given.getKey(key).getIntValueAsInt();
            return value >= least && value <= most;
        };
        return take("/Predictor", parameters.predictor, 1, 15) && take("/Colors", parameters.colors, 1, 32) &&
               take("/BitsPerComponent", parameters.bits, 1, 16) && take("/Columns", parameters.columns, 1, 1 << 24) &&
               take("/EarlyChange", parameters.earlyChange, 0, 1);
    }
    Pipeline* getDecodePipeline(Pipeline* behind) override
    {
        target = behind;
        return this;
    }

private:
    void write(const unsigned char* data, size_t length) override { packed.insert(packed.end(), data, data + length); }
    void finish() override
    {
        Counted out;
        unpack(Bytes(std::move(packed)), out, parameters);
        if (parameters.predictor > 1) out.bytes = WithoutPrediction(out.bytes, parameters);
        if (!out.bytes.empty()) target->write(out.bytes.data(), out.bytes.size());
        target->finish();
    }

    const Unpack unpack;
    Parameters parameters;
    Pipeline* target = nullptr;
    Bytes packed;
};

}  // namespace

void AllowPdfUnpacking(size_t bytes)
{
    constexpr struct { const char* name; Unpack unpack; } filters[] = {{"/FlateDecode", Inflate}, {"/LZWDecode", ExpandLzw}, {"/RunLengthDecode", ExpandRuns}};
    for (const auto& filter : filters) QPDF::registerStreamFilter(filter.name, [unpack = filter.unpack] { return std::make_shared<Filter>(unpack); });
    Allowed = bytes;
    TooMuch = false;
}

bool PdfUnpackedTooMuch() { return TooMuch; }
