/** How a part of the conversation's store changes itself. */
export type SetSlice<Slice> = (
  change: Partial<Slice> | ((slice: Slice) => Slice | Partial<Slice>),
) => void;
