"""The mail server of the tests: mail_server.py FOLDER plain|starttls|tls

It prints its port, lets "anna" log in with "geheim ä€", knows no recipient "nobody@…", and hangs up in the
middle of a mail to "cut@…". Each mail becomes FOLDER/N.json, as Python's own reader understands it.
"""
import asyncio
import email
import email.policy
import json
import logging
import os
import ssl
import subprocess
import sys

from aiosmtpd.smtp import SMTP, AuthResult

folder, mode = sys.argv[1:]


class Handler:
    count = 0

    async def handle_RCPT(self, server, session, envelope, address, options):
        if address.startswith("nobody@"):
            return "550 No such user here"
        envelope.rcpt_tos.append(address)
        return "250 OK"

    async def handle_DATA(self, server, session, envelope):
        if envelope.rcpt_tos[0].startswith("cut@"):
            server.transport.abort()
            return "451 Gone"
        mail = email.message_from_bytes(envelope.content, policy=email.policy.strict)
        self.count += 1
        with open(f"{folder}/{self.count}.json", "w") as file:
            json.dump({
                "from": envelope.mail_from,
                "to": " ".join(envelope.rcpt_tos),
                "headers": {name: str(value) for name, value in mail.items()},
                "text": mail.get_body().get_content().replace("\r\n", "\n"),
                "files": {part.get_filename(): part.get_payload(decode=True).hex()
                          for part in mail.iter_attachments()},
            }, file)
        return "250 OK"


def check_login(server, session, envelope, mechanism, login):
    return AuthResult(success=(login.login, login.password) == (b"anna", "geheim ä€".encode()), handled=False)


def make_tls():
    subprocess.run(["openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes",
                    "-subj", "/CN=tests", "-addext", "subjectAltName=IP:127.0.0.1", "-days", "2",
                    "-keyout", "key.pem", "-out", "certificate.pem"], cwd=folder, check=True, capture_output=True)
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain(f"{folder}/certificate.pem", f"{folder}/key.pem")
    return context


async def main():
    loop = asyncio.get_running_loop()
    tls = make_tls() if mode != "plain" else None
    handler = Handler()
    server = await loop.create_server(
        lambda: SMTP(handler, hostname="tests", authenticator=check_login, auth_required=True,
                     auth_require_tls=mode == "starttls", tls_context=tls if mode == "starttls" else None),
        "127.0.0.1", 0, ssl=tls if mode == "tls" else None)
    print(server.sockets[0].getsockname()[1], flush=True)
    await loop.run_in_executor(None, sys.stdin.read)  # until the test has gone, however that came
    os._exit(0)


logging.disable()
asyncio.run(main())
