// PDF files: what they say about themselves, and the drawing operators of a page.
// Nothing throws, and a page that would never end counts as damaged.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct TPdfBox { double left = 0, bottom = 0, right = 0, top = 0; };       // points

class TPdfFile {
public:
    explicit TPdfFile(std::string bytes);
    ~TPdfFile();

    std::string_view Bytes() const;
    int PageCount() const;                                 // 0: damaged, or locked by a password
    std::string Version() const;                           // "1.4"
    std::string Information(std::string_view key) const;   // "Author"; UTF-8, empty when the file doesn't say

    // Pages count from 1, and are turned and sized as a viewer shows them.
    TPdfBox PageBox(int page) const;

    // Each operator with the numbers before it; the forms that a page calls are spelled out between "q" and "Q", and "Do" is a picture.
    // False: the page is damaged, or take answered false.
    using TTakeOperator = std::function<bool(std::string_view name, const std::vector<double>& operands)>;
    bool ReadPage(int page, const TTakeOperator& take) const;

private:
    struct Inside;
    std::unique_ptr<Inside> inside;
};
