#include "records/RenameSongs.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "files/FileInfo.h"
#include "files/FileRename.h"
#include "files/Path.h"
#include "jobs/Job.h"

namespace lorimel {

namespace {

using Indexes = std::vector<int>;

// "Song" for "Song 2", and nothing for "Song".
QString withoutNumber(const QString& path) {
    const qsizetype dot = path.lastIndexOf(u'.'), end = dot > path.lastIndexOf(u'/') ? dot : path.size();
    qsizetype start = end;
    while (start > 0 && path[start - 1].isDigit()) --start;
    if (start == end || start < 2 || path[start - 1] != u' ') return {};
    return path.left(start - 1) + path.mid(end);
}

// Songs that could get in each other's way, as one after the other: those that have or want the same name,
// and those with a name that another one may get with a number.
class Groups {
  public:
    Groups(VQProcessInterface& job, const Song* songs, const Indexes& indexes) : m_parents(indexes.size()) {
        std::iota(m_parents.begin(), m_parents.end(), 0);
        const int count = int(indexes.size());
        std::vector<QString> present(indexes.size()), wanted(indexes.size());
        for (int i = 0; i < count; ++i) {
            present[i] = comparableName(songs[indexes[i]].path());
            wanted[i] = comparableName(songs[indexes[i]].pathToBe());
        }
        std::unordered_set<QString> names(present.begin(), present.end()), numbered;
        // A disk may remember a look at another spelling of a name, and refuse that afterwards.
        std::vector<char> isThere(indexes.size());
        const auto look = [&](int i) {
            isThere[i] = names.contains(wanted[i]) || VQFileSystem::PathExists(songs[indexes[i]].pathToBe());
        };
        inOrder(
            job, count, look, [](int) {}, Work::Network);

        for (int i = 0; i < count; ++i)
            if (isThere[i] || !names.insert(wanted[i]).second) numbered.insert(wanted[i]);
        for (int i = 0; i < count; ++i) {
            for (const QString& name : {present[i], wanted[i]}) {
                join(i, name);
                for (QString first = withoutNumber(name); !first.isEmpty(); first = withoutNumber(first))
                    if (numbered.contains(first)) join(i, first);
            }
        }
        std::map<int, Indexes> groups; // by their first song
        for (int i = 0; i < count; ++i) groups[rootOf(i)].push_back(indexes[i]);
        // A folder takes one change after the other, so those at work have different ones.
        std::map<std::string, int> inFolder;
        std::multimap<int, Indexes> byTurn;
        for (auto& [first, group] : groups)
            byTurn.emplace(inFolder[VQPath::GetFolderFromPath(songs[group.front()].path())]++,
                           std::move(group));
        for (auto& [turn, group] : byTurn) all.push_back(std::move(group));
    }

    std::vector<Indexes> all;

  private:
    int rootOf(int i) {
        while (m_parents[i] != i) i = m_parents[i] = m_parents[m_parents[i]];
        return i;
    }

    void join(int i, const QString& name) {
        const int other = rootOf(m_users.try_emplace(name, i).first->second), own = rootOf(i);
        m_parents[std::max(own, other)] = std::min(own, other);
    }

    std::vector<int> m_parents;
    std::unordered_map<QString, int> m_users; // the first song that has to do with a name
};

// Renames one song after the other. A name that another of them still has is taken over after that one.
class Renaming {
  public:
    Renaming(VQProcessInterface& job, Song* songs, const Indexes& indexes)
        : m_job(job), m_songs(songs), m_indexes(indexes), m_left(indexes.begin(), indexes.end()) {
        for (const int index : indexes) m_holders.emplace(comparableName(songs[index].path()), index);
    }

    Indexes run() {
        for (const int index : m_indexes)
            if (m_left.contains(index)) renameAfterOthers(index);
        for (const auto& [index, name] : m_putAside) {
            m_songs[index].set("filename", name);
            rename(index);
        }
        return {m_failed.begin(), m_failed.end()};
    }

  private:
    // The song whose file has the name that this one wants, perhaps in other letters.
    int holderOf(int index) const {
        const auto [first, last] = m_holders.equal_range(comparableName(m_songs[index].pathToBe()));
        const auto holder =
            std::find_if(first, last, [&](const auto& entry) { return entry.second != index; });
        return holder == last ? -1 : holder->second;
    }

    void renameAfterOthers(int index) {
        Indexes waiting = {index};
        std::set<int> isWaiting = {index};
        while (!waiting.empty()) {
            // Whoever was put aside gets its name in any case.
            if (m_putAside.empty() && m_job.isStopRequested()) return;
            const int next = waiting.back(), holder = holderOf(next);
            if (holder >= 0 && isWaiting.insert(holder).second) {
                waiting.push_back(holder);
                continue;
            }
            // In a circle one has to make room: it gets a number for a moment.
            if (holder >= 0) m_putAside.emplace_back(next, m_songs[next].text("filename"));
            rename(next);
            waiting.pop_back();
        }
    }

    void rename(int index) {
        const auto [first, last] = m_holders.equal_range(comparableName(m_songs[index].path()));
        const auto own = std::find_if(first, last, [&](const auto& entry) { return entry.second == index; });
        if (own != last) m_holders.erase(own);
        m_left.erase(index);
        if (m_songs[index].rename())
            m_failed.erase(index);
        else
            m_failed.insert(index);
    }

    VQProcessInterface& m_job;
    Song* const m_songs;
    const Indexes& m_indexes;
    std::set<int> m_left, m_failed;
    std::multimap<QString, int> m_holders; // by path: those that are still to get another name
    std::vector<std::pair<int, QString>> m_putAside;
};

} // namespace

Indexes renameOneByOne(VQProcessInterface& job, Song* songs, const Indexes& indexes) {
    return Renaming(job, songs, indexes).run();
}

Indexes renameSongs(VQProcessInterface& job, QList<Song>& songs, const Indexes& indexes) {
    Song* const all = songs.data();
    const std::vector<Indexes> groups = Groups(job, all, indexes).all;
    std::vector<Indexes> failedOf(groups.size());
    Indexes failed;
    std::size_t reached = 0;
    inOrder(
        job, int(groups.size()),
        [&](int group) { failedOf[group] = renameOneByOne(job, all, groups[group]); },
        [&](int group) {
            reached += groups[group].size();
            failed.insert(failed.end(), failedOf[group].begin(), failedOf[group].end());
            job.setProgress(double(reached) / double(indexes.size()));
        },
        Work::Network);
    std::ranges::sort(failed);
    return failed;
}

} // namespace lorimel
