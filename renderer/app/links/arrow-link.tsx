/*
 * Draws a card's link as an underlined GuardedLink with a trailing arrow icon, or as a muted span
 * when hasScreen doesn't know the path. The className applies to both forms, while title travels
 * in rest and so reaches only the link.
 */
import { ArrowRightIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '#kit/classes.ts';
import { GuardedLink } from '#kit/form/guarded-link.tsx';
import type { CardLink } from '#shared/ozet/overview/card-state.ts';
import { hasScreen } from '../routes/registry.ts';

interface Props {
  link: CardLink;
  title?: string;
  className?: string;
  children: ReactNode;
}

/** A link with an arrow; where its screen doesn't exist, plain text. */
export function ArrowLink({ link: { path, search = {} }, className, children, ...rest }: Props) {
  // Decided before anything else, so GuardedLink is never handed a path without a screen.
  if (!hasScreen(path)) return <span className={classes('text-muted', className)}>{children}</span>;
  return (
    <GuardedLink
      to={path}
      search={search}
      className={classes('rounded-sm text-accent underline underline-offset-2', className)}
      {...rest}
    >
      {children}
      <ArrowRightIcon aria-hidden className="ml-1 inline size-3.5" />
    </GuardedLink>
  );
}
