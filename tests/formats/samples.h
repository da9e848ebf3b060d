// Small files of the binary formats, put together by hand.
#pragma once
#include <initializer_list>
#include <string>
#include <vector>

#include "formats/shapes.h"

// Each record is its function and its parameters.
inline std::string Metafile(std::initializer_list<std::initializer_list<int>> records, bool placeable = false)
{
    std::string bytes = placeable ? BytesOf(0x9AC6CDD7u) + std::string(10, '\1') + BytesOf(int16_t(1200)) + std::string(6, '\1') : "";
    bytes += BytesOf(int16_t(1), int16_t(9), int16_t(0x300)) + std::string(12, '\0');
    for (const auto& record : records) {
        bytes += BytesOf(int32_t(record.size() + 2));
        for (const int word : record) bytes += BytesOf(int16_t(word));
    }
    return bytes + BytesOf(int32_t(3), int16_t(0));
}

struct TSamplePage { std::string content, entries = {}, filters = {}; };

// Pages of 100 x 50 mm, which may call the form /F.
inline std::string PdfOf(const std::vector<TSamplePage>& pages, const std::string& form = "")
{
    const auto stream = [](const std::string& entries, const std::string& content) {
        return "<<" + entries + "/Length " + std::to_string(content.size()) + ">>\nstream\n" + content + "\nendstream";
    };
    std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R>>", "", "<</Author<FEFF004A00F600720067>>>",
                                     stream("/Type/XObject/Subtype/Form/BBox[0 0 999 999]/Matrix[2 0 0 2 0 0]", form)};
    std::string kids;
    for (const auto& page : pages) {
        objects.push_back(stream(page.filters, page.content));
        objects.push_back("<</Type/Page/Parent 2 0 R/Contents " + std::to_string(objects.size()) + " 0 R" + page.entries + ">>");
        kids += std::to_string(objects.size()) + " 0 R ";
    }
    objects[1] = "<</Type/Pages/MediaBox[0 0 283.4646 141.7323]/Resources<</XObject<</F 4 0 R>>>>/Count " + std::to_string(pages.size()) +
                 "/Kids[" + kids + "]>>";

    const auto count = std::to_string(objects.size() + 1);
    std::string file = "%PDF-1.4\n", table = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); i++) {
        table += std::to_string(10'000'000'000 + file.size()).substr(1) + " 00000 n \n";
        file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    return file + table + "trailer\n<</Size " + count + "/Root 1 0 R/Info 3 0 R>>\nstartxref\n" + std::to_string(file.size()) + "\n%%EOF\n";
}

inline const std::string InMillimetres = "2.8346457 0 0 2.8346457 0 0 cm ";
