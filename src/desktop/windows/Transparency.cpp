/*
 * Tells whether see-through parts of a window will show what lies behind them, by asking the X
 * server whether the compositing selection has an owner; without an X11 connection the answer is
 * yes.
 */
#include "windows/Transparency.h"

#include <xcb/xcb.h>

#include <QGuiApplication>
#include <cstdlib>
#include <string_view>

namespace lorimel {

namespace {

// Whoever composes the windows of the screen owns this selection.
bool isComposed(xcb_connection_t* connection) {
    constexpr std::string_view name = "_NET_WM_CM_S0";
    const auto asked = xcb_intern_atom(connection, false, quint16(name.size()), name.data());
    auto* const atom = xcb_intern_atom_reply(connection, asked, nullptr);
    if (!atom) return false;
    const auto askedOwner = xcb_get_selection_owner(connection, atom->atom);
    // A reply of xcb is malloc'ed and belongs to the caller; free also takes the null of a failed
    // request.
    std::free(atom);
    auto* const owner = xcb_get_selection_owner_reply(connection, askedOwner, nullptr);
    const bool hasOwner = owner && owner->owner != XCB_NONE;
    std::free(owner);
    return hasOwner;
}

} // namespace

bool showsTransparency() {
    const auto* x = qApp->nativeInterface<QNativeInterface::QX11Application>();
    xcb_connection_t* connection = x ? x->connection() : nullptr;
    return !connection || isComposed(connection);
}

} // namespace lorimel
