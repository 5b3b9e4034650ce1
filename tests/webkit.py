"""A window with the engine of iPhones, for WebKitWebDriver: Debian has the engine and no browser that takes orders."""
import sys

import gi

gi.require_version("Gtk", "3.0")
gi.require_version("WebKit2", "4.1")
from gi.repository import Gtk, WebKit2

context = WebKit2.WebContext.new_ephemeral()
context.set_automation_allowed(True)
script = WebKit2.UserScript(
    sys.argv[1], WebKit2.UserContentInjectedFrames.ALL_FRAMES, WebKit2.UserScriptInjectionTime.START, None, None
)


def open_window(session):
    view = WebKit2.WebView(web_context=context, is_controlled_by_automation=True)
    view.get_user_content_manager().add_script(script)
    window = Gtk.Window(default_width=390, default_height=844)
    window.add(view)
    window.show_all()
    return view


context.connect("automation-started", lambda _, session: session.connect("create-web-view", open_window))
Gtk.main()
