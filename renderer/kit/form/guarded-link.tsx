import { Link, type LinkComponentProps } from '@tanstack/react-router';
import { createContext, useContext } from 'react';
import { classes } from '../classes.ts';

/** Why the menu keeps a screen closed; null for one that can be opened. The menu state fills it. */
export const ClosedScreenContext = createContext<(path: string) => string | null>(() => null);

/** A link that doesn't lead into a screen which the installation has closed. */
export function GuardedLink({ to, className, children, ...link }: LinkComponentProps) {
  const closedReason = useContext(ClosedScreenContext);
  const reason = typeof to === 'string' ? closedReason(to) : null;
  if (reason)
    return (
      <span
        data-kapali-modul
        title={reason}
        className={classes('cursor-not-allowed text-muted', typeof className === 'string' && className)}
      >
        {typeof children === 'function' ? null : children}
      </span>
    );
  return (
    <Link to={to} className={className} {...link}>
      {children}
    </Link>
  );
}
