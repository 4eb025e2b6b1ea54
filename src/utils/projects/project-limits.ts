// In characters, as agent servers take them.
export const MAX_PROJECT_NAME_LENGTH = 256;
export const MAX_PROJECT_GOAL_LENGTH = 4096;
