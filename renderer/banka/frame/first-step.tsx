/*
 * Points the user to another screen where the first records are entered, passing icon, title and
 * description on to EmptyState and drawing the guarded link as an outline button.
 */
import type { LucideIcon } from 'lucide-react';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { buttonVariants } from '#kit/primitives/button.tsx';

interface Props {
  icon: LucideIcon;
  title: string;
  description: string;
  /** The screen on which the first records are entered. */
  to: string;
  action: string;
}

export function FirstStep({ to, action, ...empty }: Props) {
  return (
    <EmptyState
      {...empty}
      action={
        <GuardedLink to={to} className={buttonVariants({ variant: 'outline' })}>
          {action}
        </GuardedLink>
      }
    />
  );
}
