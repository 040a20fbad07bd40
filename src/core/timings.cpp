// The table that ends a measurement.
#include "core/call_timer.h"
#include "core/sort.h"
#include "core/time_text.h"

namespace torvex {
namespace {

// What a row tells of a number of timings.
struct Sums {
    int64_t total = 0, count = 0;
    // Starts at the largest value so that the first Add replaces it. Without timings it stays
    // there, which is why StatsLine looks at the count before it shows a minimum.
    int64_t min = std::numeric_limits<int64_t>::max(), max = 0;

    // Takes a single timing, as sums with a count of 1, as well as a whole row. The mean is not
    // kept, since means can't be added up; StatsLine divides the total instead.
    void Add(const Sums& other) {
        total += other.total;
        count += other.count;
        min = std::min(min, other.min);
        max = std::max(max, other.max);
    }
};

std::string TimeToString(int64_t ticks, bool inSeconds) {
    const double seconds = static_cast<double>(ticks) / CallTimer::kFrequency;
    return inSeconds ? StopwatchExtensions::Seconds(seconds) : StopwatchExtensions::Milliseconds(seconds);
}

// Each level of the tree has its own brackets; the fourth has those of the first again.
std::string StringsLine(size_t depth, const std::array<std::string, 7>& cells) {
    constexpr std::string_view PrefixChars = " ({[", SuffixChars = " )}]";
    // Depth 4 gives (4 - 1) % 3 + 1 = 1, the round brackets. Depth 0 is set apart because 0 - 1
    // would wrap around in size_t; its blanks keep the figures in line with the bracketed ones.
    const size_t brackets = depth == 0 ? 0 : (depth - 1) % 3 + 1;
    std::string line;
    for (size_t i = 0; i < cells.size(); ++i) {
        const std::string cell =
            cells[i].empty() ? "" : PrefixChars[brackets] + cells[i] + SuffixChars[brackets];
        // The last cell gets neither padding nor bar, since the tree and the name follow it. The
        // width of 12 has to agree with ColumnWidth, or the bars miss the pluses of the dividing
        // line.
        line += i + 1 < cells.size() ? Format("{0,12}|", cell) : cell;
    }
    return line;
}

std::string StatsLine(bool inSeconds, size_t depth, const Sums& sums, int64_t overall,
                      const std::string& description = "") {
    const float percent =
        overall == 0 ? 0 : static_cast<float>(sums.total) * 100 / static_cast<float>(overall);
    const auto time = [&](int64_t ticks) { return sums.count == 0 ? "-" : TimeToString(ticks, inSeconds); };
    // The mean is worked out before the lambda sees that the count is 0, so the divisor is held at
    // 1 or more.
    return StringsLine(
        depth,
        {TimeToString(sums.total, inSeconds), Format("{0:N2}%", percent), Format("{0:N0}", sums.count),
         time(sums.total / std::max<int64_t>(sums.count, 1)), time(sums.min), time(sums.max), description});
}

std::string DividingLine() {
    std::string line;
    for (size_t i = 0; i + 1 < TimingsDict::ColumnNames.size(); ++i)
        line += std::string(TimingsDict::ColumnWidth, '-') + "+";
    // One dash more than the last heading has letters, for the blank that StringsLine puts before
    // it.
    return line + std::string(std::string_view(TimingsDict::ColumnNames.back()).size() + 1, '-');
}

// Whether more rows follow on each level, from the top one to that of the row. The top level has no lines.
std::string TreeText(const std::vector<bool>& levels) {
    std::string text = " ";
    if (levels.size() < 2) return text;
    // Level 0 is skipped. With levels {true, true, false} the row gets a bar for its parent's
    // level and then "`-", being the last on its own.
    for (size_t i = 1; i + 1 < levels.size(); ++i) text += levels[i] ? " |" : "  ";
    return text + (levels.back() ? " +- " : " `- ");
}

}  // namespace

Timings& TimingsDict::Get(std::string_view name) {
    if (const auto found = m_byName.find(name); found != m_byName.end()) return *found->second;
    // Each Timings has its own place on the heap, so the pointers in m_byName and the references
    // handed out stay valid while m_all grows.
    m_all.push_back(std::make_unique<Timings>(Timings{std::string(name)}));
    return *m_byName.emplace(name, m_all.back().get()).first->second;
}

void TimingsDict::Reset() {
    // The entries themselves stay, so references from Get can still be used afterwards.
    for (const auto& timings : m_all) timings->Reset();
}

void Timings::Reset() {
    Times.clear();
    Children.Reset();
}

void Timings::MoveTo(Timings& destination, int64_t since) {
    if (&destination == this) return;
    const auto isOlder = [since](const Timing& timing) { return timing.Start < since; };
    // Searches from the back for the last timing that began before since; base() points just
    // behind it. With starts 10, 20, 30 and since 20, the timings from 20 and 30 move. This relies
    // on Times being in order of Start.
    const auto from = std::find_if(Times.rbegin(), Times.rend(), isOlder).base();
    destination.Times.insert(destination.Times.end(), from, Times.end());
    Times.erase(from, Times.end());
    Children.MoveTo(destination.Children, since);
}

void TimingsDict::MoveTo(TimingsDict& destination, int64_t since) {
    for (size_t i = 0; i < m_all.size(); ++i) m_all[i]->MoveTo(destination.Get(m_all[i]->Name), since);
}

void TimingsDict::LogStats(int64_t overall, const LineSink& sink) const {
    std::vector<bool> levels;
    LogStats(overall, sink, levels, false);
}

// Rows are collected before they are written: the tree's marks depend on how many there are.
void TimingsDict::LogStats(int64_t overall, const LineSink& sink, std::vector<bool>& levels,
                           bool forceSeconds) const {
    struct Row {
        const Timings* timings;
        Sums sums;
    };
    std::vector<Row> rows;
    Sums all;
    for (const auto& timings : m_all) {
        // A name without timings is left out together with its children.
        if (timings->Times.empty()) continue;
        Row& row = rows.emplace_back(Row{timings.get()});
        for (const Timing& timing : timings->Times) row.sums.Add({timing, 1, timing, timing});
        all.Add(row.sums);
    }
    Sort(rows, [](const Row& a, const Row& b) { return a.sums.total > b.sums.total; });

    const size_t depth = levels.size();
    // Once a level is told in seconds, all levels below it are too, however short, because
    // inSeconds is handed down as forceSeconds.
    const bool inSeconds = forceSeconds || overall >= CallTimer::kFrequency, isLong = rows.size() > 1;
    if (depth == 0) {
        std::array<std::string, 7> names;
        std::copy(ColumnNames.begin(), ColumnNames.end(), names.begin());
        sink(StringsLine(0, names));
        sink(DividingLine());
    }
    // With several rows a total comes after them, so even the last one has something following it.
    levels.push_back(isLong);
    for (const Row& row : rows) {
        sink(StatsLine(inSeconds, depth, row.sums, overall) + TreeText(levels) + row.timings->Name);
        // The row's total becomes the overall of its children, so their percentages are shares of
        // the parent.
        row.timings->Children.LogStats(row.sums.total, sink, levels, inSeconds);
    }
    levels.back() = false;
    if (depth == 0) {
        sink(DividingLine());
        sink(StatsLine(inSeconds, 0, all, overall, "TOTAL"));
    } else if (isLong) {
        sink(StatsLine(inSeconds, depth, all, overall) + TreeText(levels) + "(total)");
    }
    // The vector is shared by the whole recursion, so each call must leave it as long as it found
    // it.
    levels.pop_back();
}

}  // namespace torvex
