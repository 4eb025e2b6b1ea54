"""Gives the agent server of a sandbox a key to encrypt its settings with.

Runs inside the sandbox, so that the key never leaves it. Prints "ready", "restarting" when the server
has to read the key first, or "unsupported".
"""

import json
import os
import secrets
import subprocess
import time

# Of a command's name, the kernel keeps 15 characters.
SERVER_NAME = "velquin-agent-server"[:15]


def read(path):
    with open(path, encoding="utf-8", errors="surrogateescape") as file:
        return file.read()


def read_process(pid):
    """Name, parent, and start in seconds since the machine's own."""
    before, _, after = read(f"/proc/{pid}/stat").rpartition(")")
    fields = after.split()
    return before.partition("(")[2], int(fields[1]), int(fields[19]) / os.sysconf("SC_CLK_TCK")


def read_processes():
    processes = {}
    for pid in sorted(int(name) for name in os.listdir("/proc") if name.isdigit()):
        try:
            processes[pid] = read_process(pid)
        except (OSError, ValueError):
            continue  # It has ended.
    return processes


def find_server(processes):
    """The first process of the server that runs this script, or else of the latest one."""

    def is_server(pid):
        return pid in processes and processes[pid][0] == SERVER_NAME

    servers = [pid for pid in processes if is_server(pid) and not is_server(processes[pid][1])]
    ancestor = os.getppid()
    while ancestor in processes and ancestor not in servers:
        ancestor = processes[ancestor][1]
    if ancestor in servers:
        return ancestor
    return servers[-1] if servers else None


def write_missing_key(path):
    config = json.loads(read(path)) if os.path.exists(path) else {}
    if config.get("secret_key"):
        return
    config["secret_key"] = secrets.token_hex(32)
    os.makedirs(os.path.dirname(path), exist_ok=True)
    with open(os.open(path, os.O_WRONLY | os.O_CREAT | os.O_TRUNC, 0o600), "w") as file:
        json.dump(config, file)


def ensure_secret_key():
    processes = read_processes()
    server = find_server(processes)
    if server is None:
        return "unsupported"
    variables = read(f"/proc/{server}/environ").split("\0")
    environment = dict(variable.split("=", 1) for variable in variables if "=" in variable)
    if "VQ_SECRET_KEY" in environment:
        return "ready"

    path = os.path.join(
        os.readlink(f"/proc/{server}/cwd"),
        environment.get("VELQUIN_AGENT_SERVER_CONFIG_PATH")
        or "workspace/velquin_agent_server_config.json",
    )
    write_missing_key(path)
    uptime = float(read("/proc/uptime").split()[0])
    started_at = time.time() - (uptime - processes[server][2])
    if int(os.path.getmtime(path)) < int(started_at):
        return "ready"
    # Whoever started the server starts it again. First it has to answer this command.
    subprocess.Popen(
        ["sh", "-c", f"sleep 1; kill {server}"],
        stdin=subprocess.DEVNULL,
        stdout=subprocess.DEVNULL,
        stderr=subprocess.DEVNULL,
        start_new_session=True,
    )
    return "restarting"


try:
    print(ensure_secret_key())
except Exception:
    print("unsupported")
