export { clientLoader, default } from "./conversation.tsx";
