/** Begins the description that agents read before they make an automation for their user. */
export const introduction = `
<p>An automation runs by itself: at the times of its schedule, or when an event arrives. This one gives an
agent a task on each working day at nine:</p>
<pre>curl -X POST "$ADDRESS/api/automation/v1/preset/prompt" \\
  -H "X-Session-API-Key: $VELQUIN_AUTOMATION_API_KEY" -H "Content-Type: application/json" \\
  -d '{"name": "New issues", "prompt": "Look at the new issues and write a summary.",
       "trigger": {"type": "cron", "schedule": "0 9 * * 1-5", "timezone": "Europe/Berlin"},
       "repos": [{"url": "owner/name", "provider": "github"}]}'</pre>
<p>A schedule has five fields: minute, hour, day of the month, month, day of the week. Without a
<code>timezone</code> it is that of UTC. For events set up a source at <code>/v1/webhooks</code> first; the
trigger then is <code>{"type": "event", "source": "SOURCE", "on": "KEY", "filter": "JMESPath"}</code>, with
"*" as the key for all of its events. The agent or script finds the event in
<code>event.json</code>.</p>
<p>To run a script instead, upload its archive to <code>/v1/uploads</code>, then send the answer's
<code>tarball_path</code> with an <code>entrypoint</code> to <code>/v1</code>. The script finds in its
environment <code>AUTOMATION_CALLBACK_URL</code> and <code>AUTOMATION_CALLBACK_API_KEY</code>, where it may
report <code>{"status": "COMPLETED"}</code> or <code>{"status": "FAILED", "error": "..."}</code>, and
<code>AGENT_SERVER_URL</code>; the user's secrets are there, too, but
not <code>VELQUIN_AUTOMATION_API_KEY</code>. Without a report its exit code tells how
it has ended.</p>
<p>What it has to remember until its next run it keeps in its store at <code>AUTOMATION_KV_URL</code>, with
the header <code>Authorization: Bearer</code> and <code>AUTOMATION_KV_TOKEN</code>. It writes by a POST to
<code>/batch</code> below it, <code>{"operations": [{"op": "set", "key": "seen", "value": [1, 2]}]}</code>,
and reads the value from <code>/seen</code>; 404 tells that the key isn't there yet.</p>
`;
