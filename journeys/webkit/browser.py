"""A window of WebKit for its driver. Pages in it print to a file: webkit.messageHandlers.print.postMessage("/path/of.pdf")."""

import os

import gi

gi.require_version("Gtk", "3.0")
gi.require_version("WebKit2", "4.1")
from gi.repository import GLib, Gtk, WebKit2


def to_file(_, message):
    path = message.get_js_value().to_string()
    unfinished = f"{path}.part"
    settings = Gtk.PrintSettings()
    settings.set_printer("Print to File")
    settings.set(Gtk.PRINT_SETTINGS_OUTPUT_URI, GLib.filename_to_uri(unfinished))
    settings.set(Gtk.PRINT_SETTINGS_OUTPUT_FILE_FORMAT, "pdf")
    paper = Gtk.PageSetup()
    paper.set_paper_size(Gtk.PaperSize.new("iso_a4"))
    operation = WebKit2.PrintOperation.new(view)
    operation.set_print_settings(settings)
    operation.set_page_setup(paper)
    operation.connect("finished", lambda _: os.rename(unfinished, path))
    operation.print_()


context = WebKit2.WebContext.new_ephemeral()
context.set_automation_allowed(True)
view = WebKit2.WebView(web_context=context, is_controlled_by_automation=True)
content = view.get_user_content_manager()
content.register_script_message_handler("print")
content.connect("script-message-received::print", to_file)
context.connect("automation-started", lambda _, session: session.connect("create-web-view", lambda _: view))
window = Gtk.Window(default_width=1280, default_height=800)
window.add(view)
window.show_all()
Gtk.main()
