import type { ComponentProps } from 'react';
import type { ModuleId } from '#shared/access/modules.ts';
import type { Permission } from '#shared/access/permissions.ts';
import { Button } from '../primitives/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '../primitives/popover.tsx';
import { usePermission } from '../session/permission.ts';

type Props = ComponentProps<typeof Button> & {
  permission?: Permission;
  module?: ModuleId;
  /** Why the action can't be taken now; a missing permission is told first. */
  disabledReason?: string | null;
};

/** An action that stays in sight when it can't be taken, and says why. */
export function ActionButton({ permission, module, disabledReason, ...props }: Props) {
  const { reasonFor } = usePermission();
  const reason = (permission && reasonFor(permission, module)) || disabledReason;
  if (!reason) return <Button {...props} />;
  return (
    <Tooltip>
      <TooltipTrigger asChild>
        {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a disabled button takes no focus, its reason must */}
        <span tabIndex={0} role="note" aria-label={reason} className="inline-flex rounded-md">
          <Button {...props} disabled />
        </span>
      </TooltipTrigger>
      <TooltipContent>{reason}</TooltipContent>
    </Tooltip>
  );
}
