export { SkillsRoute as default } from "#/components/features/extensions/skills/skills-route.tsx";
