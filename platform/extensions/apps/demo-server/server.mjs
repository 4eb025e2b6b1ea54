/*
 * Runs a small guest book: a page with a form, and a list of names kept in the memory of the
 * process. The page fetches the list when it loads and posts a name when the form is sent; both
 * answers carry the whole list as JSON, from which the page redraws itself. The server listens
 * where the environment variable TAVREL_APP_SOCKET says.
 */
import { createServer } from "node:http";

/**
 * The script fetches "guests" by a relative address, so the page also works when it is served
 * below a path prefix that ends in a slash. Names are set as textContent, so markup in a name
 * shows as plain text.
 */
const PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Guest book</title>
<style>
  :root { color-scheme: light dark; font: 16px system-ui }
  body { margin: 2rem }
</style>
<h1>Guest book</h1>
<form><label>Your name <input name="guest" required></label> <button>Sign</button></form>
<ul></ul>
<script>
  const form = document.querySelector("form");
  async function show(request) {
    const guests = await (await fetch("guests", request)).json();
    const rows = guests.map((guest) => {
      const row = document.createElement("li");
      row.textContent = guest;
      return row;
    });
    document.querySelector("ul").replaceChildren(...rows);
  }
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    void show({ method: "POST", body: form.elements.guest.value });
    form.reset();
  });
  void show();
</script>
</html>
`;

/**
 * Holds names in the order of signing, duplicates included, and starts empty with each start of
 * the process.
 */
const guests = [];

/**
 * Sends the full list and not just the new name, because the page replaces all its rows with each
 * answer.
 */
function sendGuests(response) {
  response.setHeader("Content-Type", "application/json");
  response.end(JSON.stringify(guests));
}

createServer((request, response) => {
  // Only this exact address gives the page, whatever the method. Past it the path isn't looked at:
  // a POST signs, and other requests get the list.
  if (request.url === "/") {
    response.setHeader("Content-Type", "text/html; charset=utf-8");
    response.end(PAGE);
  } else if (request.method === "POST") {
    let guest = "";
    // Setting the encoding makes the stream hold back a character that is split between two
    // pieces. Without it, the two bytes of "é" could arrive apart and turn into replacement signs
    // when joined as strings.
    request.setEncoding("utf8").on("data", (piece) => (guest += piece));
    // The name is complete only at the end of the body, and it is added before the answer is sent,
    // so the signer sees it in the list at once.
    request.on("end", () => {
      guests.push(guest);
      sendGuests(response);
    });
  } else {
    sendGuests(response);
  }
}).listen(process.env.TAVREL_APP_SOCKET);
