"""Waits until a cell of Lorimel's table shows the text; ends with an error when none does.

The program may have to be built first: the time counts from its first window."""
import sys
import time

import pyatspi


def things(top):
    yield top
    for index in range(min(top.childCount, 500)):
        child = top.getChildAtIndex(index)
        if child is not None:
            yield from things(child)


def program():
    return next((app for app in pyatspi.Registry.getDesktop(0) if app and app.name == "lorimel"), None)


def is_shown(text):
    try:
        return any(thing.name == text and thing.getRoleName() == "table cell" for thing in things(program()))
    except Exception:  # what was there a moment ago may be gone
        return False


text = sys.argv[1]
for _ in range(9000):
    if program():
        break
    time.sleep(0.1)
for _ in range(300):
    if is_shown(text):
        print(f"Lorimel shows “{text}”.")
        sys.exit(0)
    time.sleep(0.1)
sys.exit(f"Lorimel does not show “{text}”.")
