#!/usr/bin/python3
"""An update server on 127.0.0.1 that does what FOLDER/case says: update_server.py FOLDER

It uses the certificate and key of the folder and prints its port.
"""
import gzip
import http.server
import pathlib
import ssl
import sys
import threading
import time

FOLDER = pathlib.Path(sys.argv[1])
NEWER = b"Remark\r\nlatest version mac = 4000000000\r\nInstaller URL MAC= https://\xc3\xbcbung.example/new one \r\n"
ANSWERS = {
    "newer": NEWER,
    "equal": NEWER.replace(b"4000000000", b"218104833"),
    "older": NEWER.replace(b"4000000000", b"7"),
    "no installer": NEWER.split(b"Installer")[0],
    "no number": NEWER.replace(b"4000000000", b"next"),
    "plain installer": NEWER.replace(b"https", b"http"),
    "installer of a user": NEWER.replace(b"https://", b"https://me:secret@"),
    "installer is a file": NEWER.replace(b"https://", b"file:///"),
}


class Server(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        case = (FOLDER / "case").read_text()
        told = {name.lower(): value for name, value in self.headers.items()}
        for harmless in "host", "connection", "user-agent":
            told.pop(harmless, None)
        if told != {"accept-language": "*", "accept-encoding": "identity"}:
            self.send_error(400, f"{told} says too much")
        elif self.path == "/moved" or case in ANSWERS:
            self.answer(ANSWERS.get(case, NEWER))
        elif case == "moved":
            self.move("/moved")
        elif case == "moved to http":
            self.move(f"http://127.0.0.1:{plain.server_port}/moved")
        elif case == "moved to a file":
            self.move(f"file://{FOLDER}/answer")
        elif case == "moved in a circle":
            self.move("/")
        elif case == "endless":
            self.send_response(200)
            self.end_headers()
            while True:
                self.wfile.write(NEWER * 1000)
        elif case == "packed":
            self.answer(gzip.compress(NEWER) + 200 * gzip.compress(bytes(1 << 20)), [("Content-Encoding", "gzip")])
        elif case == "cut short":
            self.answer(NEWER, [("Content-Length", str(len(NEWER) + 1))])
        elif case == "silent":
            time.sleep(60)
        else:
            self.send_error(404)

    def answer(self, body, headers=()):
        self.send_response(200)
        for header in headers or [("Content-Length", str(len(body)))]:
            self.send_header(*header)
        self.end_headers()
        self.wfile.write(body)

    def move(self, where):
        self.send_response(302)
        self.send_header("Location", where)
        self.send_header("Set-Cookie", "who=you")
        self.send_header("Content-Length", "0")
        self.end_headers()

    def log_message(self, *_):
        pass


(FOLDER / "answer").write_bytes(NEWER)
plain = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Server)
safe = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Server)
certificate = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
certificate.load_cert_chain(FOLDER / "certificate", FOLDER / "key")
safe.socket = certificate.wrap_socket(safe.socket, server_side=True)
safe.handle_error = plain.handle_error = lambda *_: None
threading.Thread(target=plain.serve_forever, daemon=True).start()
print(safe.server_port, flush=True)
safe.serve_forever()
