// What goes wrong on other people's machines: a full disk, and a folder that may not be written to.
#pragma once
#include <filesystem>
#include <sys/resource.h>
#include <unistd.h>

struct TFullDisk {                             // no file grows beyond so many bytes while this lives
    rlimit before{};
    explicit TFullDisk(rlim_t bytes)
    {
        getrlimit(RLIMIT_FSIZE, &before);
        const rlimit limit{bytes, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~TFullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
    TFullDisk(const TFullDisk&) = delete;
};

struct TReadOnlyFile {                         // for everybody, though others may take its place
    std::filesystem::path file;
    uid_t user = geteuid();
    explicit TReadOnlyFile(std::string_view name) : file(name)
    {
        std::filesystem::permissions(file, std::filesystem::perms(0444));
        std::filesystem::permissions(".", std::filesystem::perms(0777));
        if (user == 0) (void)!seteuid(65534);
    }
    ~TReadOnlyFile()
    {
        if (user == 0) (void)!seteuid(user);
        std::filesystem::permissions(".", std::filesystem::perms(0755));
        std::filesystem::permissions(file, std::filesystem::perms(0644));
    }
    TReadOnlyFile(const TReadOnlyFile&) = delete;
};

struct TReadOnlyFolder {                       // for everybody, the administrator too
    std::filesystem::path folder = std::filesystem::current_path();
    uid_t user = geteuid();
    TReadOnlyFolder()
    {
        std::filesystem::permissions(folder, std::filesystem::perms(0555));
        if (user == 0) (void)!seteuid(65534);
    }
    ~TReadOnlyFolder()
    {
        if (user == 0) (void)!seteuid(user);
        std::filesystem::permissions(folder, std::filesystem::perms(0755));
    }
    TReadOnlyFolder(const TReadOnlyFolder&) = delete;
};
