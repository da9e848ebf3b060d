// Tables of what differs between the controllers. A row names its dialects; the last row may take all
// the Others. A dialect that is missing, or stands in two rows, doesn't compile.
#pragma once
#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>

constexpr int DialectCount = 128;

class TDialects {
public:
    consteval TDialects(std::initializer_list<int> numbers)
    {
        for (int number : numbers) {
            if (number < 0 || number >= DialectCount) throw "no such dialect";
            if (Has(number)) throw "a dialect stands twice in one row";
            bits[number / 64] |= uint64_t(1) << number % 64;
        }
    }
    constexpr bool Has(int number) const { return bits[number / 64] >> number % 64 & 1; }
    constexpr bool IsRest() const { return !bits[0] && !bits[1]; }

private:
    uint64_t bits[2] = {};
};
constexpr TDialects Others{};                  // as the last row: every dialect not named above

template <class TRow, size_t Count>
class TDialectTable {
public:
    consteval TDialectTable(const TRow (&given)[Count])
    {
        for (size_t i = 0; i < Count; i++) rows[i] = given[i];
        for (int dialect = 0; dialect < DialectCount; dialect++) rowOf[dialect] = RowOf(dialect);
    }
    constexpr const TRow& operator[](int dialect) const { return rows[rowOf[dialect]]; }

private:
    consteval uint8_t RowOf(int dialect) const
    {
        size_t found = Count;
        for (size_t i = 0; i < Count; i++) {
            if (!rows[i].dialects.Has(dialect)) continue;
            if (found < Count) throw "a dialect stands in two rows";
            found = i;
        }
        if (found == Count && !rows[Count - 1].dialects.IsRest()) throw "a dialect is missing";
        return uint8_t(found == Count ? Count - 1 : found);
    }

    std::array<TRow, Count> rows{};
    std::array<uint8_t, DialectCount> rowOf{};
};

// constexpr auto Extensions = ByDialect<TExtension>({{{2, 78}, ".PGM"}, {Others, ".TXT"}});
// A row is any record whose first member is TDialects dialects.
template <class TRow, size_t Count>
consteval TDialectTable<TRow, Count> ByDialect(const TRow (&rows)[Count]) { return rows; }
