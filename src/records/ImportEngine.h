#pragma once

#include <QStringList>
#include <any>

class VQProcessInterface;
class VQTagLibRecord;

enum VQTagLibImportFlags : unsigned {
    VQTagLibImport_Paths = 0x01,
    VQTagLibImport_Online = 0x02,
    VQTagLibImport_Music = 0x04, // the library of the music program
    VQTagLibImport_OnlyMissing = 0x10,
    VQTagLibImport_UseTags = 0x40, // search with the tags that are there
};

// Finds the tags of songs elsewhere. Lives above the records and registers itself at start-up; until then
// there is none. Called on the thread of a job.
class VQTagLibImportEngine {
  public:
    virtual ~VQTagLibImportEngine() = default;

    // Whether the sources know one of the identifiers.
    virtual bool testIdentifiers(const QStringList& identifiers, unsigned flags) = 0;

    // Writes what it finds into the record and answers the keys it changed. Without identifiers it looks for
    // all it knows. `cache` is its own and the same for all records of a job.
    virtual QStringList importTags(VQProcessInterface& process, VQTagLibRecord& record,
                                   const QStringList& identifiers, unsigned flags, std::any& cache) = 0;

    static VQTagLibImportEngine* current;
};
