// Compiled as C++17: clang refuses the headers of qpdf 11.3 under C++20.
#include "platform/pdf.h"

#include <charconv>
#include <map>
#include <stdexcept>
#include <vector>

#define POINTERHOLDER_TRANSITION 4            // qpdf's headers with std::shared_ptr alone
#include <qpdf/BufferInputSource.hh>
#include <qpdf/Pipeline.hh>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFMatrix.hh>
#include <qpdf/QPDFPageObjectHelper.hh>
#include <qpdf/QPDFTokenizer.hh>

#include "platform/pdf_filters.h"

namespace {

// A few bytes can unpack to any size, and forms can call each other without end.
constexpr size_t MostContentBytes = 256 << 20, CostOfCall = 256, MostOperands = 1 << 20;
constexpr size_t MostObjectBytes = 16 << 20, ObjectBytesOfFileByte = 20;
constexpr int DeepestForm = 32;

template <class TAsk>
auto OrNothing(size_t mostUnpacked, TAsk ask) -> decltype(ask())       // qpdf throws at whatever it can't make sense of
{
    AllowPdfUnpacking(mostUnpacked);
    try {
        auto answer = ask();
        return PdfUnpackedTooMuch() ? decltype(answer){} : answer;
    } catch (const std::exception&) {
        return {};
    }
}

void Require(bool holds)
{
    if (!holds) throw std::runtime_error("damaged page");
}

class Unpacked : public Pipeline {
public:
    Unpacked() : Pipeline("content", nullptr) {}
    void write(const unsigned char* data, size_t length) override
    {
        Require(bytes.size() + length <= MostContentBytes);
        bytes.append(reinterpret_cast<const char*>(data), length);
    }
    void finish() override {}

    void Add(QPDFObjectHandle stream)
    {
        bool decoded = false;
        Require(stream.isStream() && stream.pipeStreamData(this, &decoded, 0, qpdf_dl_specialized, true) && decoded);
        bytes += '\n';
    }
    std::string bytes;
};

QPDFObjectHandle Entry(QPDFObjectHandle holder, const std::string& key)
{
    if (holder.isStream()) holder = holder.getDict();
    return holder.isDictionary() ? holder.getKey(key) : QPDFObjectHandle::newNull();
}

double NumberOf(std::string_view token)
{
    double value = 0;
    if (token.front() == '+') token.remove_prefix(1);
    std::from_chars(token.data(), token.data() + token.size(), value);
    return value;
}

class PageReader {
public:
    explicit PageReader(const TPdfFile::TTakeOperator& taker) : take(taker) {}
    void Read(const std::string& content, QPDFObjectHandle resources, const QPDFMatrix& placement, int depth);

private:
    void Hand(std::string_view name, const std::vector<double>& operands = {}) { Require(take(name, operands)); }
    void CallForm(QPDFObjectHandle form, QPDFObjectHandle resources, int depth);

    const TPdfFile::TTakeOperator& take;
    std::map<QPDFObjGen, std::string> forms;               // unpacked once
    size_t bytesRead = 0;
};

void PageReader::CallForm(QPDFObjectHandle form, QPDFObjectHandle resources, int depth)
{
    if (form.isImage(false)) Hand("Do");
    if (!form.isFormXObject()) return;
    const auto [known, isNew] = forms.try_emplace(form.getObjGen());
    if (isNew) {
        Unpacked content;
        content.Add(form);
        known->second = std::move(content.bytes);
    }
    auto own = Entry(form, "/Resources"), matrix = Entry(form, "/Matrix");
    Read(known->second, own.isDictionary() ? own : resources,
        matrix.isMatrix() ? QPDFMatrix(matrix.getArrayAsMatrix()) : QPDFMatrix(), depth + 1);
}

void PageReader::Read(const std::string& content, QPDFObjectHandle resources, const QPDFMatrix& placement, int depth)
{
    bytesRead += content.size() + CostOfCall;
    Require(depth <= DeepestForm && bytesRead <= MostContentBytes);
    Hand("q");
    Hand("cm", {placement.a, placement.b, placement.c, placement.d, placement.e, placement.f});

    const auto source = std::make_shared<BufferInputSource>("content", content);
    QPDFTokenizer tokenizer;
    tokenizer.allowEOF();
    std::vector<double> operands;
    std::string lastName;
    int saved = 0;                                         // a form can't restore what its caller saved
    for (;;) {
        const auto token = tokenizer.readToken(source, "content", true);
        const auto type = token.getType();
        const std::string& text = token.getValue();
        if (type == QPDFTokenizer::tt_eof) break;
        if (type == QPDFTokenizer::tt_integer || type == QPDFTokenizer::tt_real) operands.push_back(NumberOf(text));
        Require(operands.size() <= MostOperands);
        if (type == QPDFTokenizer::tt_name) lastName = text;
        if (type != QPDFTokenizer::tt_word) continue;

        if (text == "Do") {
            CallForm(Entry(Entry(resources, "/XObject"), lastName), resources, depth);
        } else if (text == "ID") {                         // a blank and the bytes of a picture follow
            char blank;
            source->read(&blank, 1);
            tokenizer.expectInlineImage(source);
        } else if (text != "Q" || saved > 0) {
            saved += (text == "q") - (text == "Q");
            Hand(text, operands);
        }
        operands.clear();
    }
    for (; saved >= 0; saved--) Hand("Q");
}

QPDFMatrix PlacementOf(QPDFPageObjectHelper& page) { return page.getMatrixForTransformations(); }      // of its turn and its unit

}  // namespace

struct TPdfFile::Inside {
    std::string bytes;
    QPDF file;
    std::vector<QPDFObjectHandle> pages;
    size_t RoomForObjects() const { return MostObjectBytes + ObjectBytesOfFileByte * bytes.size(); }
    QPDFPageObjectHelper Page(int number) const { return pages.at(number - 1); }
};

TPdfFile::TPdfFile(std::string bytes) : inside(std::make_unique<Inside>())
{
    inside->bytes = std::move(bytes);
    inside->file.setSuppressWarnings(true);
    inside->pages = OrNothing(inside->RoomForObjects(), [this] {
        inside->file.processMemoryFile("PDF", inside->bytes.data(), inside->bytes.size());
        return inside->file.getAllPages();
    });
}

TPdfFile::~TPdfFile() = default;

int TPdfFile::PageCount() const { return int(inside->pages.size()); }
std::string_view TPdfFile::Bytes() const { return inside->bytes; }
std::string TPdfFile::Version() const { return inside->file.getPDFVersion(); }

std::string TPdfFile::Information(std::string_view key) const
{
    return OrNothing(inside->RoomForObjects(), [&] {
        auto value = Entry(Entry(inside->file.getTrailer(), "/Info"), '/' + std::string(key));
        return value.isString() ? value.getUTF8Value() : "";
    });
}

TPdfBox TPdfFile::PageBox(int number) const
{
    return OrNothing(inside->RoomForObjects(), [&] {
        auto page = inside->Page(number);
        const auto box = PlacementOf(page).transformRectangle(page.getCropBox().getArrayAsRectangle());
        return TPdfBox{box.llx, box.lly, box.urx, box.ury};
    });
}

bool TPdfFile::ReadPage(int number, const TTakeOperator& take) const
{
    return OrNothing(MostContentBytes, [&] {
        auto page = inside->Page(number);
        auto streams = Entry(page.getObjectHandle(), "/Contents");
        Unpacked content;
        if (streams.isArray())
            for (const auto& stream : streams.aitems()) content.Add(stream);
        else if (!streams.isNull()) content.Add(streams);
        PageReader(take).Read(content.bytes, page.getAttribute("/Resources", false), PlacementOf(page), 0);
        return true;
    });
}
