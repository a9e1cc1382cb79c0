"""The file servers of the tests: web_server.py FOLDER http|https|ftp|"ftp ANSWERS"

It prints its port and serves FOLDER to "anna" with the password "geheim ä€". Over HTTP it is a proxy too,
takes uploads into FOLDER, and has some pages of its own: "cut" ends too early, "fields" gives back what was
sent, "slow" never ends, and "moved" refers to the address in the file of that name.
An FTP server with answers can't connect to its clients: it gives the first one to "PORT", and the others, if
any, to the transfer.
"""
import base64
import http.server
import os
import select
import socket
import ssl
import subprocess
import sys
import threading
import time
import urllib.parse

folder, mode = sys.argv[1:]
LOGIN = "Basic " + base64.b64encode("anna:geheim ä€".encode()).decode()


class Handler(http.server.BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"

    def log_message(self, *arguments):
        pass

    def answer(self, status, content=b"", length=None, headers=()):
        self.send_response(status)
        self.send_header("Content-Length", len(content) if length is None else length)
        for header in headers:
            self.send_header(*header)
        self.end_headers()
        self.wfile.write(content)

    def is_refused(self):
        if self.headers.get("Authorization") == LOGIN:
            return False
        self.close_connection = True
        self.answer(401, b"Who are you?")
        return True

    def do_GET(self):
        if self.is_refused():
            return
        name = urllib.parse.unquote(urllib.parse.urlsplit(self.path).path).lstrip("/")
        if name == "cut":
            self.answer(200, b"half", 8)
            self.close_connection = True
        elif name == "fields":
            self.answer(200, f"{self.headers['Cookie']}, {self.headers['Cache-Control']}".encode())
        elif name == "moved":
            with open(f"{folder}/moved") as file:
                self.answer(302, b"", None, [("Location", file.read())])
        elif name == "slow":
            self.answer(200, b"x", 1000)
            time.sleep(60)
        elif os.path.isfile(f"{folder}/{name}"):
            with open(f"{folder}/{name}", "rb") as file:
                self.answer(200, file.read())
        else:
            self.answer(404, b"There is no such page")

    def do_POST(self):
        body = self.rfile.read(int(self.headers["Content-Length"]))
        if self.is_refused():
            return
        head, _, content = body.partition(b"\r\n\r\n")
        name = head.split(b'filename="')[1].split(b'"')[0].decode()
        assert b'name="UploadFile"' in head
        with open(f"{folder}/uploaded {name}", "wb") as file:
            file.write(content.rsplit(b"\r\n--", 1)[0])
        self.answer(200, b"taken")

    def do_CONNECT(self):
        host, port = self.path.rsplit(":", 1)
        there = socket.create_connection((host, int(port)))
        self.send_response(200)
        self.end_headers()
        ends = {self.connection: there, there: self.connection}
        while True:
            for end in select.select(list(ends), [], [])[0]:
                data = end.recv(65536)
                if not data:
                    there.close()
                    self.close_connection = True
                    return
                ends[end].sendall(data)


def serve_http():
    server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
    server.daemon_threads = True
    if mode == "https":
        subprocess.run(["openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256",
                        "-nodes", "-subj", "/O=Pumpenwerk/CN=tests", "-days", "2", "-keyout", "key.pem", "-out",
                        "certificate.pem"], cwd=folder, check=True, capture_output=True)
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(f"{folder}/certificate.pem", f"{folder}/key.pem")
        server.socket = context.wrap_socket(server.socket, server_side=True)
    return server.server_port, server.serve_forever


def serve_ftp():
    import logging
    from pyftpdlib.authorizers import DummyAuthorizer
    from pyftpdlib.handlers import FTPHandler
    from pyftpdlib.servers import FTPServer
    logging.disable()
    answers = mode.split()[1:]

    class PassiveHandler(FTPHandler):
        def ftp_PORT(self, line):
            self.respond(answers[0] + " PORT")

        ftp_EPRT = ftp_PORT

        def respond(self, answer, **arguments):
            if not answer.startswith("150") or self._dtp_acceptor:
                return super().respond(answer, **arguments)
            for code in answers[1:]:
                super().respond(code + " Data connection")

    FTPHandler.authorizer = DummyAuthorizer()
    FTPHandler.authorizer.add_user("anna", "geheim ä€", folder, perm="elrw")
    server = FTPServer(("127.0.0.1", 0), PassiveHandler if answers else FTPHandler)
    return server.address[1], server.serve_forever


port, serve = serve_ftp() if mode.startswith("ftp") else serve_http()
threading.Thread(target=serve, daemon=True).start()
print(port, flush=True)
sys.stdin.read()
os._exit(0)
