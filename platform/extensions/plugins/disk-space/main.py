"""Fails when too little space is left on a disk. Remembers how much there was the last time."""

import json
import os
import shutil
import sys
import urllib.error
import urllib.request

STORE = os.environ["AUTOMATION_KV_URL"]
HEADERS = {
    "Authorization": f"Bearer {os.environ['AUTOMATION_KV_TOKEN']}",
    "Content-Type": "application/json",
}


def ask(path, body=None):
    data = None if body is None else json.dumps(body).encode()
    request = urllib.request.Request(f"{STORE}/{path}", data=data, headers=HEADERS)
    with urllib.request.urlopen(request, timeout=30) as response:
        return json.load(response)


def recall(key):
    try:
        return ask(key)["value"]
    except urllib.error.HTTPError as error:
        if error.code != 404:
            raise
        return None


def remember(key, value):
    ask("batch", {"operations": [{"op": "set", "key": key, "value": value}]})


with open("config.json", encoding="utf-8") as file:
    config = json.load(file)

disk = shutil.disk_usage(config["folder"])
before = recall("free_bytes")
remember("free_bytes", disk.free)

free = disk.free / disk.total * 100 if config["unit"] == "percent" else disk.free / 1e9
summary = f"{free:.1f} {config['unit']} free on the disk of {config['folder']}"
if before is not None:
    summary += f", {(disk.free - before) / 1e9:+.2f} gigabytes since the last time"
if free < config["minimum_free"]:
    sys.exit(summary)
print(summary)
