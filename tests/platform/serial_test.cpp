#include "platform/serial.h"

#include <doctest/doctest.h>

#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <unistd.h>

TEST_CASE("bytes go out and come in as they are")
{
    const int machine = posix_openpt(O_RDWR | O_NOCTTY);           // a pseudo terminal stands for the cable
    REQUIRE(machine >= 0);
    REQUIRE((grantpt(machine) == 0 && unlockpt(machine) == 0));

    TSerialPort port;
    REQUIRE(OpenSerialPort(port, {.port = ptsname(machine), .baud = 19200, .dataBits = 7, .stopBits = 2, .parity = TParity::Even}) == TSerialResult::Open);
    const std::string bytes("PU;\r\n\x03\x11\0\xFF", 9);
    CHECK(WriteSerialPort(port, bytes) == 9);
    char received[20];
    CHECK(std::string(received, size_t(read(machine, received, sizeof(received)))) == bytes);

    CHECK(ReadSerialPort(port, 10).empty());
    REQUIRE(write(machine, "OK\r", 3) == 3);
    pollfd ready{port.number, POLLIN, 0};
    poll(&ready, 1, 1000);
    CHECK(ReadSerialPort(port, 2) == "OK");
    PurgeSerialPort(port);
    CHECK(ReadSerialPort(port, 10).empty());
    CHECK(SerialLines(port).cts);                                  // without lines it is never busy

    CHECK(OpenSerialPort(port, {.port = ptsname(machine), .baud = 14400}) == TSerialResult::Open);
    CHECK(OpenSerialPort(port, {.port = ptsname(machine), .baud = 0}) == TSerialResult::SettingsRefused);
    CHECK(OpenSerialPort(port, {.port = "COM99"}) == TSerialResult::NoPort);
    CHECK(WriteSerialPort(port, "x") == -1);
    close(machine);
}

TEST_CASE("a port's number means one device, whichever others are plugged in")
{
    const int machine = posix_openpt(O_RDWR | O_NOCTTY);
    REQUIRE((machine >= 0 && grantpt(machine) == 0 && unlockpt(machine) == 0));
    const auto opens = [](const char* name) {
        TSerialPort port;
        return OpenSerialPort(port, {.port = name, .deviceFolder = "./"}) == TSerialResult::Open;
    };
    for (const char* device : {"ttyUSB1", "ttyS2", "ttyS3", "ttyUSB4"}) std::filesystem::create_symlink(ptsname(machine), device);
    for (const char* unusable : {"ttyUSB3", "COM5"}) std::filesystem::create_symlink("gone", unusable);
    CHECK((!opens("COM1") && opens("COM2") && opens("COM3")));
    CHECK((!opens("COM4") && !opens("COM5")));
    close(machine);
}
