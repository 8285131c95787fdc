/*
 * Puts a save panel with the matching option view on a window and turns its answer into a filled
 * ExportContext. While the panel is open, the option view decides which extensions are allowed,
 * and the panel follows its signal. After acceptance the path and then the options go into a copy
 * of the context, which `done` receives.
 */
#include "dialogs/ExportPanel.h"

#include "dialogs/ExportOptionViews.h"
#include "dialogs/SavePanel.h"
#include "platform/Receiver.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void askForExportFile(QWidget* window, const ExportContext& context, const std::string& folder,
                      const QString& name, QObject* receiver,
                      std::function<void(const ExportContext&)> done) {
    done = heardBy(receiver, std::move(done));
    SavePanel* panel = VQNSSavePanelCreate();
    ExportOptionsView* options = ExportOptionsView::make(context.type);
    const auto allowExtensions = [panel, options, known = context.allowedExtensions] {
        // A view without extensions of its own leaves all those of the context allowed.
        const QStringList allowed = options->allowedExtensions();
        panel->setAllowedExtensions(allowed.isEmpty() ? known : allowed, known);
    };
    panel->setWindowTitle(context.title);
    panel->setMessage(context.question());
    panel->setPrompt(u"Export"_s);
    if (!context.nameLabel.isEmpty()) panel->setNameFieldLabel(context.nameLabel);
    if (!folder.empty()) panel->setDirectory(QFile::decodeName(QByteArray::fromStdString(folder)));
    panel->setAccessoryView(options);
    // The signal tells only of later changes, so the first extensions are set by hand.
    allowExtensions();
    panel->setName(name);
    QObject::connect(options, &ExportOptionsView::allowedExtensionsChanged, panel, allowExtensions);

    SheetRegistry::attach(window, panel, [=, done = std::move(done)](int code) {
        if (code != QDialog::Accepted) return;
        ExportContext chosen = context;
        chosen.resultPath = panel->path();
        options->commitEditing(chosen);
        done(chosen);
    });
}

} // namespace lorimel
