/*
 * Makes the program follow the dark preference of the desktop. At the start the settings portal is
 * asked over D-Bus and, if it does not answer, the gsettings tool; later changes arrive as a
 * signal. Each preference ends in show(), which sets a dark palette or takes it back. A proxy
 * around the Fusion style draws lighter frames wherever the palette in use is dark, so it needs no
 * word from the part that switches.
 */
#include "appkit/ColorScheme.h"

#include <QApplication>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QPainter>
#include <QPalette>
#include <QProcess>
#include <QProxyStyle>
#include <QStyleOption>
#include <optional>

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr auto service = "org.freedesktop.portal.Desktop"_L1, path = "/org/freedesktop/portal/desktop"_L1,
               interface = "org.freedesktop.portal.Settings"_L1, group = "org.freedesktop.appearance"_L1,
               key = "color-scheme"_L1;
// Limits each of the two questions asked at the start, which block the caller.
constexpr int patienceMs = 300;

// The desktop tells 0 for no preference, 1 for dark and 2 for light colours.
bool isDark(const QVariant& preference) {
    // The value may be wrapped in several D-Bus variants, so each call peels off one. A variant in
    // a variant that holds 1 gives true after two rounds; a value that is no D-Bus variant yields
    // an invalid inner one and ends the recursion.
    const auto inner = preference.value<QDBusVariant>().variant();
    return inner.isValid() ? isDark(inner) : preference.toUInt() == 1;
}

// No answer and "not dark" are different results: only without an answer does the caller go on to
// gsettings. Since the service is not started for the question, a missing portal fails instead of
// being launched. A reply without arguments counts as not dark.
std::optional<bool> portalPrefersDark(const QDBusConnection& bus) {
    QDBusMessage question = QDBusMessage::createMethodCall(service, path, interface, u"Read"_s);
    question.setArguments({group, key});
    question.setAutoStartService(false);
    const QDBusMessage answer = bus.call(question, QDBus::Block, patienceMs);
    if (answer.type() != QDBusMessage::ReplyMessage) return std::nullopt;
    return isDark(answer.arguments().value(0));
}

// For the first program after the login, when nobody has started the portal yet.
bool settingsPreferDark() {
    QProcess settings;
    settings.start(u"gsettings"_s, {u"get"_s, u"org.gnome.desktop.interface"_s, key});
    // If the tool is missing or too slow, the answer is light.
    return settings.waitForFinished(patienceMs) && settings.readAllStandardOutput().contains("prefer-dark");
}

QPalette darkPalette() {
    // The constructor derives all roles from these button and window colours; the lines below
    // replace those that need other values.
    QPalette palette(QColor(0x424242), QColor(0x2E2E2E));
    // Leaves the disabled group as the constructor derived it. fromRgba() is needed for the
    // placeholder colour, whose alpha of 0x80 a QColor made straight from the number would lose.
    const auto set = [&](QPalette::ColorRole role, QRgb color) {
        palette.setColor(QPalette::Active, role, QColor::fromRgba(color));
        palette.setColor(QPalette::Inactive, role, QColor::fromRgba(color));
    };
    palette.setColor(QPalette::Base, 0x1E1E1E);
    palette.setColor(QPalette::AlternateBase, 0x262626);
    palette.setColor(QPalette::ToolTipBase, 0x424242);
    palette.setColor(QPalette::ToolTipText, Qt::white);
    set(QPalette::Highlight, 0xFF3584E4);
    set(QPalette::HighlightedText, 0xFFFFFFFF);
    set(QPalette::Link, 0xFF78AEED);
    set(QPalette::PlaceholderText, 0x80FFFFFF);
    return palette;
}

// Qt's own style draws frames darker than what is around them, where nobody sees them.
class DarkStyle : public QProxyStyle {
  public:
    using QProxyStyle::QProxyStyle;

    void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                       const QWidget* widget) const override {
        // The base style draws first, so that the lighter frame lies on top of its darker one.
        QProxyStyle::drawPrimitive(element, option, painter, widget);
        if (!isDark(*option)) return;
        if (element == PE_IndicatorCheckBox) drawFrame(painter, *option, 0.35F, 2);
        if (element == PE_PanelMenu || element == PE_Frame) drawFrame(painter, *option, 0.25F, 0);
        // A line edit with the focus keeps the frame of the base style, which shows the focus.
        if (element == PE_FrameLineEdit && !(option->state & State_HasFocus))
            drawFrame(painter, *option, 0.25F, 2);
    }

    void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
        QProxyStyle::drawControl(element, option, painter, widget);
        const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
        if (element != CE_MenuItem || !item || item->menuItemType != QStyleOptionMenuItem::Separator ||
            !isDark(*option))
            return;
        const QRect line = option->rect.adjusted(5, 0, -5, 0);
        painter->fillRect(line.left(), line.center().y(), line.width(), 1, frameColor(*option, 0.15F));
    }

  private:
    static bool isDark(const QStyleOption& option) {
        // Looks at the palette of the widget being drawn, not at that of the program, so a light
        // widget in a dark program keeps its usual frames. The window colour 0x2E2E2E has a
        // lightness of 46 and counts as dark.
        return option.palette.color(QPalette::Window).lightness() < 128;
    }
    static QColor frameColor(const QStyleOption& option, float strength) {
        QColor color = option.palette.color(QPalette::WindowText);
        color.setAlphaF(strength);
        return color;
    }
    static void drawFrame(QPainter* painter, const QStyleOption& option, float strength, int cornerRadius) {
        painter->save();
        painter->setRenderHint(QPainter::Antialiasing);
        painter->setPen(frameColor(option, strength));
        painter->setBrush(Qt::NoBrush);
        // Half a pixel inwards puts the pen, one pixel wide, on pixel centres. For a rectangle 20
        // wide starting at 0 the lines run at 0.5 and 19.5, sharp and inside the rectangle.
        painter->drawRoundedRect(QRectF(option.rect).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius,
                                 cornerRadius);
        painter->restore();
    }
};

class ColorScheme : public QObject {
    Q_OBJECT

  public:
    explicit ColorScheme(QDBusConnection bus) : QObject(qApp) {
        // Connected before the first question, so that a change made in between is not missed.
        bus.connect(service, path, interface, u"SettingChanged"_s, this, SLOT(settingChanged(QDBusMessage)));
        // Only Fusion is replaced; any other style stays as it is. The application takes ownership
        // of the new one.
        if (QApplication::style()->name() == "fusion"_L1) QApplication::setStyle(new DarkStyle(u"fusion"_s));
        const std::optional<bool> preference = portalPrefersDark(bus);
        show(preference ? *preference : settingsPreferDark());
    }

  private:
    Q_SLOT void settingChanged(const QDBusMessage& message) {
        const QVariantList changed = message.arguments(); // group, key and value
        // The signal comes for every setting of the portal, so group and key have to match.
        if (changed.size() == 3 && changed[0] == group && changed[1] == key) show(isDark(changed[2]));
    }

    void show(bool dark) {
        // Compares with the palette now shown. If that is dark already, m_isOurs stays false, and
        // a later light preference does not touch a palette that was not set here. After our own
        // dark palette, the first light preference clears the flag and resets to the default
        // palette; a second one does nothing.
        const bool isShownDark = QApplication::palette().color(QPalette::Window).lightness() < 128;
        if (dark && !isShownDark) {
            m_isOurs = true;
            QApplication::setPalette(darkPalette());
        } else if (!dark && std::exchange(m_isOurs, false)) {
            QApplication::setPalette(QPalette());
        }
    }

    bool m_isOurs = false;
};

} // namespace

void followColorScheme(const QDBusConnection& bus) {
    // Not a leak: the object makes itself a child of qApp, so the application must exist before
    // this call.
    new ColorScheme(bus);
}

} // namespace lorimel

#include "ColorScheme.moc"
