/*
 * Runs jobs in parallel and skips those whose inputs still hash to the number in their note and
 * whose files are all there. Notes that no job owns go first, together with their files. Each
 * remaining job then hashes its code, facts and descriptions, writes through its own Output,
 * deletes what it wrote last time but not now, and saves its note last. A job that throws
 * therefore keeps its old note.
 */
#include "generator/workshop.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <set>

#include "core/error.h"
#include "core/files.h"
#include "generator/forms/parallel.h"

namespace torvex::generator {
namespace {

namespace fs = std::filesystem;

// Linux's link to the running program.
constexpr const char* kProgram = "/proc/self/exe";

// Passing an earlier result as the start continues it: Hash("b", Hash("a")) equals Hash("ab"). The
// cast keeps bytes above 127 from being sign-extended where char is signed.
uint64_t Hash(std::string_view bytes, uint64_t hash = 0xcbf29ce484222325) {
    for (const char c : bytes) hash = (hash ^ uint8_t(c)) * 0x100000001b3;
    return hash;
}

std::string ReadOrThrow(const std::string& path) {
    if (const auto text = ReadFile(path)) return *text;
    throw ContentError(path + " can't be read");
}

// Replaces a file without waiting for the disk, as there are thousands. One that a power cut left behind may be empty.
void WriteMade(const std::string& path, std::string_view bytes) {
    // Written beside its target and then renamed over it, so that a build stopped halfway leaves
    // the old file whole.
    const std::string fresh = path + ".new";
    fs::create_directories(fs::path(path).parent_path());
    std::ofstream file(fresh, std::ios::binary);
    file << bytes;
    // Closing flushes the last bytes, so the check has to come after it to notice a full disk.
    file.close();
    if (!file) throw ContentError(path + " can't be written");
    fs::rename(fresh, path);
}

// What a job was made from, and the files that it wrote.
struct Note {
    std::string from;
    std::vector<std::string> files;

    static Note Read(const std::string& path) {
        Note note;
        std::string text = ReadFile(path).value_or("");
        // The first line is the hash, the others are files: "17\na.mesh\n" gives from "17" and one
        // file. A missing note leaves from empty, which equals no hash, so the job runs.
        for (size_t end; (end = text.find('\n')) != std::string::npos; text.erase(0, end + 1))
            (note.from.empty() ? note.from : note.files.emplace_back()) = text.substr(0, end);
        return note;
    }
    std::string ToText() const {
        std::string text = from + "\n";
        for (const std::string& file : files) text += file + "\n";
        return text;
    }
};

class Workshop {
public:
    explicit Workshop(std::string folder)
        : m_folder(std::move(folder)),
          m_notes(m_folder + "/.made/"),
          m_program(Hash(ReadOrThrow(kProgram))) {}

    bool Do(const std::vector<Job>& jobs, const std::string& only) {
        RemoveOthers(jobs);  // first: a file of a job that is gone may now be another one's
        std::atomic<bool> allWell = true;
        InParallel(int(jobs.size()), [&](int first, int last) {
            // An empty word is found in every name, so it selects all jobs. RemoveOthers still
            // gets the full list, or a filtered run would delete the files of the jobs it passes
            // over.
            for (int i = first; i < last; ++i)
                if (jobs[size_t(i)].name.find(only) != only.npos && !Do(jobs[size_t(i)])) allWell = false;
        });
        return allWell;
    }

private:
    // True also when nothing had to be done. Catching here lets the loop go on to the next job.
    bool Do(const Job& job) {
        try {
            const Note old = Note::Read(m_notes + job.name);
            uint64_t hash = Hash(job.facts, CodeOf(job));
            for (const std::string& file : job.descriptions) hash = Hash(ReadOrThrow(file), hash);
            const auto isWhole = [&](const std::string& file) {
                std::error_code missing;
                const auto size = fs::file_size(m_folder + "/" + file, missing);
                // An empty file counts as missing, so a job that writes one on purpose runs in
                // each build.
                return !missing && size > 0;
            };
            if (old.from == std::to_string(hash) && std::ranges::all_of(old.files, isWhole)) return true;

            const auto start = std::chrono::steady_clock::now();
            Output output(m_folder);
            job.make(output);
            const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
            // Has to follow make, which alone tells the files that are still wanted.
            Remove(old.files, output.Files());
            if (!ReplaceFile(m_notes + job.name, Note{std::to_string(hash), output.Files()}.ToText()))
                return false;

            // Keeps a job's time and its own lines together while others print.
            const std::lock_guard lock(m_console);
            std::printf("%-28s %5.1f s\n%s", job.name.c_str(), took.count(), output.Said().c_str());
            std::fflush(stdout);
            return true;
        } catch (const std::exception& error) {
            const std::lock_guard lock(m_console);
            std::fprintf(stderr, "error: %s\n", error.what());
            return false;
        }
    }

    // Sources that are newer than this program don't say what it does.
    uint64_t CodeOf(const Job& job) const {
        uint64_t hash = Hash("");
        for (const std::string& file : job.code) {
            // The program's hash stands in until a rebuild; then the sources count again, and the
            // job runs once more.
            if (fs::last_write_time(file) > fs::last_write_time(kProgram)) return m_program;
            hash = Hash(ReadOrThrow(file), hash);
        }
        return job.code.empty() ? m_program : hash;
    }

    void Remove(const std::vector<std::string>& files, const std::vector<std::string>& except) {
        const std::set<std::string> kept(except.begin(), except.end());
        // A file that is already gone is no error here.
        for (const std::string& file : files)
            if (!kept.contains(file)) fs::remove(m_folder + "/" + file);
    }

    void RemoveOthers(const std::vector<Job>& jobs) {
        std::set<std::string> names;
        for (const Job& job : jobs) names.insert(job.name);
        if (!fs::exists(m_notes)) return;
        for (const auto& entry : fs::directory_iterator(m_notes)) {
            // A note's file name is its job's name, so names have to be unique and free of
            // slashes.
            if (names.contains(entry.path().filename())) continue;
            Remove(Note::Read(entry.path()).files, {});
            fs::remove(entry.path());
        }
    }

    std::string m_folder, m_notes;
    uint64_t m_program;  // the generator itself counts as a description
    std::mutex m_console;
};

}  // namespace

void Output::Write(const std::string& name, std::string_view bytes) {
    const std::string path = m_folder + "/" + name;
    if (ReadFile(path) != bytes) WriteMade(path, bytes);
    // Noted even when the bytes were the same, or Remove would take the file for one no longer
    // made.
    m_files.push_back(name);
}

void Output::WriteMesh(const std::string& name, const MeshData& mesh) {
    Write("meshes/" + name + ".mesh", mesh.ToBytes());
}

bool DoJobs(const std::vector<Job>& jobs, const std::string& folder, const std::string& only) {
    return Workshop(folder).Do(jobs, only);
}

}  // namespace torvex::generator
