/*
 * Sets a smaller description below the usual icon, title and checkmark of a menu row. The
 * description wraps and keeps its own line breaks, so a text of several lines is shown as such.
 */
import { Text } from "#/ui/typography.tsx";
import { cn } from "#/utils/cn.ts";
import { type MenuIcon, MenuItemLabel } from "./menu-item-label.tsx";

export function MenuItemWithDescription({
  icon,
  title,
  description,
  className,
  iconClassName,
  isActive = false,
}: {
  icon: MenuIcon;
  title: string;
  description: string;
  className?: string;
  iconClassName?: string;
  isActive?: boolean;
}) {
  return (
    <span className={cn("flex w-full flex-col justify-center gap-1", className)}>
      <MenuItemLabel icon={icon} text={title} iconClassName={iconClassName} isActive={isActive} />
      <Text className="menu-detail-text text-muted leading-4 wrap-break-word whitespace-pre-line">
        {description}
      </Text>
    </span>
  );
}
