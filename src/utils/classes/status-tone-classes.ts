type StatusTone = "success" | "warning" | "danger" | "info";

/** For small pills. The caller adds the shape. */
export const statusToneBadgeClassName: Record<StatusTone, string> = {
  success: "bg-success-soft text-success-soft-foreground",
  warning: "bg-warning-soft text-warning-soft-foreground",
  danger: "bg-danger-soft text-danger-soft-foreground",
  info: "bg-info-soft text-info-soft-foreground",
};

/** For notices with a border. The caller adds the shape. */
export const statusToneBannerClassName: Record<StatusTone, string> = {
  success: "border border-success/40 bg-success-soft text-success-soft-foreground",
  warning: "border border-warning/40 bg-warning-soft text-warning-soft-foreground",
  danger: "border border-danger/40 bg-danger-soft text-danger-soft-foreground",
  info: "border border-info/40 bg-info-soft text-info-soft-foreground",
};
