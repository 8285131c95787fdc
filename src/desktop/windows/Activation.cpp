/*
 * Brings a window to the front and hands the keyboard over, with messages of its own on X and
 * through Qt elsewhere. The permission read from the environment at the start later goes to
 * comeForward, which takes the time of the user's action from it and, on X, also reports the
 * startup as finished.
 */
#include "windows/Activation.h"

#include <xcb/xcb.h>

#include <QApplication>
#include <cstdlib>
#include <cstring>

namespace lorimel {

namespace {

class XDisplay {
  public:
    explicit XDisplay(xcb_connection_t* connection)
        : m_connection(connection), m_root(xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root) {}

    void activate(xcb_window_t window, quint32 time) const {
        constexpr quint32 application = 1, user = 2; // on whose behalf; only the user needs no time
        xcb_client_message_data_t data{};
        data.data32[0] = time == 0 ? user : application;
        data.data32[1] = time;
        send(window, "_NET_ACTIVE_WINDOW", 32, data);
    }

    void focus(xcb_window_t window) const {
        xcb_set_input_focus(m_connection, XCB_INPUT_FOCUS_PARENT, window, XCB_CURRENT_TIME);
    }

    // Else the pointer shows for a while that the program is starting.
    void endStartup(xcb_window_t window, const QByteArray& id) const {
        // The closing null byte tells the receiver where the text ends, so it is sent too. An id
        // of 30 bytes makes 11 + 30 + 1 = 42, which go out as 20, 20 and 2, the rest of the last
        // message being zeros.
        const QByteArray message = "remove: ID=" + id + '\0';
        constexpr int part = sizeof(xcb_client_message_data_t::data8);
        for (int at = 0; at < message.size(); at += part) {
            xcb_client_message_data_t data{};
            const QByteArray bytes = message.mid(at, part);
            std::memcpy(data.data8, bytes.constData(), size_t(bytes.size()));
            send(window, at == 0 ? "_NET_STARTUP_INFO_BEGIN" : "_NET_STARTUP_INFO", 8, data);
        }
    }

  private:
    void send(xcb_window_t window, const char* type, quint8 format,
              const xcb_client_message_data_t& data) const {
        const auto asked = xcb_intern_atom(m_connection, false, quint16(std::strlen(type)), type);
        auto* const atom = xcb_intern_atom_reply(m_connection, asked, nullptr);
        // No reply means that the connection or the request failed; the message is then dropped.
        if (!atom) return;
        xcb_client_message_event_t event{};
        event.response_type = XCB_CLIENT_MESSAGE;
        event.format = format;
        event.window = window;
        event.type = atom->atom;
        event.data = data;
        std::free(atom);
        // Goes to the root window, where the window manager listens, while the event itself names
        // the window that is meant.
        xcb_send_event(m_connection, false, m_root,
                       XCB_EVENT_MASK_SUBSTRUCTURE_NOTIFY | XCB_EVENT_MASK_SUBSTRUCTURE_REDIRECT |
                           XCB_EVENT_MASK_PROPERTY_CHANGE,
                       reinterpret_cast<const char*>(&event));
        // xcb keeps requests in a buffer; without this the message might wait there until
        // something else is sent.
        xcb_flush(m_connection);
    }

    xcb_connection_t* m_connection;
    xcb_window_t m_root;
};

// When the user started the program; 0 when that is not told.
quint32 timeOf(const QByteArray& permission) {
    constexpr char mark[] = "_TIME";
    // The last mark counts, as the text before it is free: "a_TIME_b_TIME3456" gives 3456. What is
    // no number gives 0, and activate then asks on behalf of the user.
    const auto at = permission.lastIndexOf(mark);
    return at < 0 ? 0 : permission.mid(at + qsizetype(std::strlen(mark))).toUInt();
}

} // namespace

QByteArray permissionToComeForward() {
    const QByteArray startup = qgetenv("DESKTOP_STARTUP_ID");
    return startup.isEmpty() ? qgetenv("XDG_ACTIVATION_TOKEN") : startup;
}

void comeForward(QWidget& window, const QByteArray& permission) {
    if (const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>()) {
        const XDisplay display(x->connection());
        const auto id = xcb_window_t(window.winId());
        display.activate(id, timeOf(permission));
        if (!permission.isEmpty()) display.endStartup(id, permission);
    } else {
        // Has to be set before activateWindow, since Qt takes the token for Wayland from the
        // environment.
        qputenv("XDG_ACTIVATION_TOKEN", permission);
        window.activateWindow();
    }
}

bool passKeyboardTo(const QWidget& window) {
    const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    // X refuses the focus to a window that is not on the screen, so such a window is turned down
    // here.
    if (!x || !x->connection() || !window.isVisible() || window.isMinimized()) return false;
    XDisplay(x->connection()).focus(xcb_window_t(window.winId()));
    return true;
}

bool isMousePress(const QByteArray& type, const void* event) {
    if (type != "xcb_generic_event_t") return false;
    constexpr int press = 4; // as a mouse of several tells it
    const auto& any = *static_cast<const xcb_ge_generic_event_t*>(event);
    // The top bit marks events sent by another client: 0x84 becomes 4, a press like any other.
    const int kind = any.response_type & 0x7f;
    return kind == XCB_BUTTON_PRESS || (kind == XCB_GE_GENERIC && any.event_type == press);
}

void whenUserIsHere(QWidget& window, const std::function<void()>& call) {
    if (QGuiApplication::applicationState() == Qt::ApplicationActive) return call();
    QApplication::alert(window.window());
    const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    if (x && x->connection()) xcb_flush(x->connection()); // else X hears of it when the window changes
    // The connection keeps its own copy of the call, runs it once, and is gone with the window.
    QObject::connect(qApp, &QGuiApplication::applicationStateChanged, &window, call,
                     Qt::SingleShotConnection);
}

} // namespace lorimel
