"""Posts which threads and open questions the bot's Slack channels have had lately."""

import json
import os
import re
import time
import urllib.error
import urllib.parse
import urllib.request

SLACK_API = os.environ.get("SLACK_API_URL", "https://slack.com/api")
TOKEN = os.environ.get("SLACK_BOT_TOKEN", "")
SHOWN_PER_CHANNEL = 3


def slack(method, **arguments):
    request = urllib.request.Request(
        f"{SLACK_API}/{method}",
        data=urllib.parse.urlencode(arguments).encode(),
        headers={"Authorization": f"Bearer {TOKEN}"},
    )
    try:
        with urllib.request.urlopen(request, timeout=30) as response:
            answer = json.load(response)
    except urllib.error.HTTPError as error:
        if error.code != 429:
            raise
        time.sleep(int(error.headers.get("Retry-After", 30)))
        return slack(method, **arguments)
    if not answer["ok"]:
        raise RuntimeError(f"Slack refused {method}: {answer.get('error')}")
    return answer


def every(key, method, **arguments):
    cursor = ""
    while True:
        answer = slack(method, limit=200, cursor=cursor, **arguments)
        yield from answer[key]
        cursor = answer.get("response_metadata", {}).get("next_cursor")
        if not cursor:
            return


def quote(channel, message):
    """A link to the message, without its mentions: they would call people again."""
    text = re.sub(r"<[^>|]*\|?([^>]*)>", r"\1", message["text"])
    text = " ".join(text.replace("|", " ").split())[:100] or "a message"
    link = slack("chat.getPermalink", channel=channel["id"], message_ts=message["ts"])
    return f"<{link['permalink']}|{text}>"


def describe(channel, since):
    messages = [
        message
        for message in every("messages", "conversations.history", channel=channel["id"], oldest=since)
        if "subtype" not in message and "bot_id" not in message
    ]
    threads = sorted(
        (message for message in messages if message.get("reply_count")),
        key=lambda message: -message["reply_count"],
    )
    open_questions = [
        message
        for message in messages
        if "?" in message["text"] and not message.get("reply_count") and not message.get("reactions")
    ]
    lines = [
        f"• {quote(channel, message)} ({message['reply_count']} replies)"
        for message in threads[:SHOWN_PER_CHANNEL]
    ]
    lines += [
        f"• waits for an answer: {quote(channel, message)}"
        for message in open_questions[:SHOWN_PER_CHANNEL]
    ]
    return [f"*#{channel['name']}*", *lines] if lines else []


def post_digest():
    if not TOKEN:
        raise RuntimeError(
            "SLACK_BOT_TOKEN is not set. Save the bot token of Slack as a secret of that name."
        )
    with open("config.json", encoding="utf-8") as file:
        config = json.load(file)
    since = time.time() - float(config["hours"]) * 3600
    joined = every("channels", "users.conversations", types="public_channel", exclude_archived="true")
    lines = [line for channel in joined for line in describe(channel, since)]
    digest = "\n".join(lines) or "No threads and no open questions."
    print(digest)
    if not config["dryRun"]:
        slack("chat.postMessage", channel=config["channel"], text=digest, unfurl_links="false")


def report(status, **details):
    address = os.environ.get("AUTOMATION_CALLBACK_URL")
    if not address:
        return
    request = urllib.request.Request(
        address,
        data=json.dumps(
            {"status": status, "run_id": os.environ.get("AUTOMATION_RUN_ID", ""), **details}
        ).encode(),
        headers={
            "Content-Type": "application/json",
            "Authorization": f"Bearer {os.environ.get('AUTOMATION_CALLBACK_API_KEY', '')}",
        },
    )
    urllib.request.urlopen(request, timeout=10).close()


if __name__ == "__main__":
    try:
        post_digest()
    except Exception as error:
        report("FAILED", error=str(error))
        raise
    report("COMPLETED")
