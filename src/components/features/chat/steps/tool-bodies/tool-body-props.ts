import type { ActionEvent, ObservationEvent } from "@velquin/agent-server-client";

/** A step has its action, its observation, or both: older events load later. */
export type ToolBodyProps = { action?: ActionEvent; observation?: ObservationEvent };
