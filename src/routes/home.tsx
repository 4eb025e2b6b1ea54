export default function Home() {
  return <h1>Velquin Agent Tavrel</h1>;
}
