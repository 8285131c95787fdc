#pragma once

#include <QWidget>

#include "export/ExportContext.h"

class QCheckBox;
class QComboBox;

namespace lorimel {

// What the user chooses beside the name of an exported file. It begins with the choices of the last export.
class ExportOptionsView : public QWidget {
    Q_OBJECT

  public:
    // Writes the choices into the context and remembers them.
    virtual void commitEditing(ExportContext& context) const = 0;
    // What the name of the file may end with now; empty: it does not depend on the choices.
    virtual QStringList allowedExtensions() const { return {}; }

    static ExportOptionsView* make(ExportContext::Type type);

  Q_SIGNALS:
    void allowedExtensionsChanged();
};

class VQTagLibTableViewExportTagsFileTextViewControllerPlaylist : public ExportOptionsView {
  public:
    VQTagLibTableViewExportTagsFileTextViewControllerPlaylist();
    void commitEditing(ExportContext& context) const override;
    QStringList allowedExtensions() const override;

  private:
    VQPlaylistFormat playlistType() const;

    QComboBox* m_formats;
    QCheckBox *m_relativePaths, *m_durations;
};

class VQTagLibTableViewExportTagsFileTextViewControllerFile : public ExportOptionsView {
  public:
    VQTagLibTableViewExportTagsFileTextViewControllerFile();
    void commitEditing(ExportContext& context) const override;

  private:
    QCheckBox* m_headers;
};

} // namespace lorimel
