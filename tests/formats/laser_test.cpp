#include "formats/laser/baublys.h"
#include "formats/laser/laser_output.h"
#include "formats/laser/ldp_project.h"
#include "formats/shapes.h"
#include "services/byte_reader.h"

namespace {

constexpr TExtentsRecord Plate{{KindBoxMin, -10, 0}, {KindBoxMax, 90, 50}};

template <class T>
T At(std::string_view bytes, size_t offset)
{
    TByteReader in{bytes, offset};
    return Read<T>(in);
}

}  // namespace

TEST_CASE("a laser's table counts from the plate's upper left corner, and nothing may lie beside it")
{
    const TPlotterSettings settings{.ClampX = 5, .ClampY = 1};
    CHECK(Text(*PlacedOnLaserTable({Marker(3), Start(-15, 51), P(90, 0)}, Plate, settings)) == "128(3 0) 11(0 0) 10(105 51)");
    for (const auto& beside : {P(-15.1f, 0), P(0, 51.1f), P(10000, 0)}) CHECK_FALSE(PlacedOnLaserTable({Start(0, 0), beside}, Plate, settings));
}

TEST_CASE("a laser job: parameters when they change, the beam off between contours")
{
    TPlotterSettings settings;
    settings.LaserSets[15].LP = 12.5f;
    settings.LaserSets[15].VL = 0.1f;
    const std::string first = "VL200000|VS200000|AX9|AY4|AV1|AC1|CA1500|CM|LC0|LF3000|LP5000|TA100|TB5000|TC50|ED3|ED4|";
    const std::string last = "VL20000|VS200000|AX9|AY4|AV1|AC1|CA1500|CM|LC0|LF3000|LP1250|TA100|TB5000|TC50|ED3|ED4|";
    const TVectorArray records{Marker(0), Start(0, 0), P(1, 0), P(1.004f, 0), {KindArcCentre, 1, 1, float(Pi / 2)}, P(2, 1), Marker(19), Start(3, 3), P(3, 3)};
    CHECK(Joined(WriteLaserJob(records, LaserSpeedy, settings)) ==
          "IN|AP|" + first + "PU|PA0,0|PD|PA200,0|AA200,200,9000|PU|" + last + "PA600,600|PD|PA600,600|PU|VS200000|PA0,0|EO3|EO4|EC");

    const auto other = Joined(WriteLaserJob({Start(1.047f, 0), P(0, 0)}, LaserProfessional, settings));
    CHECK(other.starts_with("IN|AP|VL955000|VS955000|AX3|AY3|"));
    CHECK(other.ends_with("|ED4|EO13|EO14|PU|PA1000,0|PD|PA0,0|PU|VS955000|PA0,0|EO3|EO4|EO13|EO14|EC"));
}

TEST_CASE("an LDP project lists each path with its points and its tool")
{
    const TVectorRecord strayEnd{KindPathEnd};
    const auto file = WriteLdpProject(SampleToolPath(Square()) + TVectorArray{strayEnd, strayEnd} + SampleToolPath({Start(0, 0), P(3, 4)}, 7),
        "Job.LDP", Plate);
    constexpr size_t table = 90 + 13 * 7, second = table + 128;
    REQUIRE(file.size() == table + 2 * 128 + 6);
    CHECK(file.substr(0, 58) == "\x15LDRIVER-Projekt-Datei" + std::string(10, '\0') + BytesOf(int16_t(1), int16_t(1), int16_t(2), int16_t(2)) +
          "\7Job.LDP      " + BytesOf(7));
    CHECK(Text({At<TVectorRecord>(file, 58 + 13 * 6)}) == "10(3 4)");
    CHECK(file.substr(table - 19, 5) == "\4Voxa");
    CHECK(file.substr(second, 24) == BytesOf(3.0f, 0.1f, 0.0f, 1.2f, 2.0f, 5.0f));
    CHECK(At<float>(file, second + 24) == doctest::Approx(0.1 + 2 * std::tan(15 * Degree)));
    CHECK(file.substr(second + 40, 32) == BytesOf(int16_t(15), int16_t(7), 0, 5, 2, -10.0f, 0.0f, 90.0f, 50.0f));
    CHECK(file.substr(second + 72, 30) == std::string("\7Graver\0", 8) + std::string(14, ' ') + BytesOf(5.0f, 0x8000));
    CHECK(At<int16_t>(file, second + 124) == 300);
    CHECK(file.ends_with(BytesOf(int16_t(0), int16_t(1), int16_t(2))));
}

TEST_CASE("Baublys MW3 keeps tools and the depths of lines")
{
    const auto file = WriteBaublysMw3(SampleToolPath({Start(1, 2), P(3, 4)}) + SampleToolPath({Start(5, 6), Line(7, 1, 0.5f)}));
    TVectorArray records;
    for (size_t at = 0; at < file.size(); at += 13) records.push_back(At<TVectorRecord>(file, at));
    CHECK(Text(records) == "0(1 0) 1(1 1) 2(7 6 0.5) 5(0.1 15) 3(2 5) 4(3 0) 10(1 2) 11(3 4) 5(0.1 15) 3(2 5) 10(5 6) 20(7 1 0.5)");
    CHECK(Text(ReadBaublysMw3(file).records) == "128(2 0) 11(1 2) 10(3 4) 11(5 6) 12(7 1 0.5)");
    CHECK(ReadBaublysMw3(file.substr(0, file.size() - 1)).fault == GetProgramText(MessageIncomplete));
}

TEST_CASE("Baublys DIG and .3 hold flat points")
{
    const TVectorArray records{Start(9, 9), Start(0.125f, -1), P(2, 3), P(2, 3), Line(4, 5, 1)};
    const auto file = WriteBaublysDig(records);
    CHECK(file.substr(30, 30) == 'G' + BytesOf(12, -100) + std::string(20, '\0') + '\1');
    CHECK(file.substr(120) == '#' + std::string(29, '\0'));
    CHECK(Text(ReadBaublysDig(file).records) == "11(0.12 -1) 10(2 3) 10(4 5)");
    CHECK(Text(ReadBaublysDig(WriteBaublysDig({Start(1, 1), P(1, 1), Start(1, 1), P(1, 1), P(2, 1)})).records) == "11(1 1) 10(1 1) 11(1 1) 10(2 1)");

    const auto shown = [&](TBaublys3Variant variant) {
        auto stream = Between(WriteBaublys3(records, "Job", variant), "\xC2" "3 Job", "\x1C\xA3" "0\x1C\xFF\x1A\r\n");
        for (size_t at; (at = stream.find("\x1C\xC7")) != std::string::npos;) stream.replace(at, 2, "|");
        return stream;
    };
    CHECK(shown(BaublysDc) == "|EAO 0.125 -1|DA 0.125 -1 0|DA 2 3 0|DA 2 3 0|DA 4 5 -1");
    CHECK(shown(BaublysSmat) == "|EAO 0.125 -1|EA 2 3|EA 2 3|EA 4 5");
}
