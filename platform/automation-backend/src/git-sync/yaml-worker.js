// Reads YAML apart from the service, which ends it when a file takes too long.
import { parse } from "yaml";

function read(text) {
  try {
    return { json: JSON.stringify(parse(text)) };
  } catch (error) {
    return { problem: error.message };
  }
}

process.on("message", ({ text, maxLength }) => {
  const answer = read(text);
  // References to one value can stand for any number of copies.
  process.send(answer.json?.length > maxLength ? { json: null } : answer);
});
process.send("ready");
