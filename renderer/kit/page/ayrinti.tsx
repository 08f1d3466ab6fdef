/*
 * Folds its children under a heading with the browser's own `details` element, so opening and
 * closing needs no React state. The children are rendered even while folded.
 */
import { ChevronRightIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';

interface Props {
  children: ReactNode;
  baslik?: string;
  /** Open from the start. */
  acik?: boolean;
  testId?: string;
  className?: string;
}

/** Detail that stays folded until someone asks for it. */
export function Ayrinti({
  children,
  baslik = 'Ayrıntı',
  acik = false,
  testId = 'ayrinti',
  className,
}: Props) {
  // React writes `open` again only when `acik` changes, so a rerender with the same value leaves
  // what the user opened or closed as it is.
  return (
    <details open={acik} data-testid={testId} className={classes('group/ayrinti', className)}>
      <summary className="inline-flex cursor-default list-none items-center gap-1 rounded-sm font-medium text-accent text-sm hover:underline">
        <ChevronRightIcon aria-hidden className="size-4 transition-transform group-open/ayrinti:rotate-90" />
        {baslik}
      </summary>
      <div className="mt-2 ml-2 border-l pl-4">{children}</div>
    </details>
  );
}
