import { ChevronDownIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { classes } from '#kit/classes.ts';
import type { NavSection } from '../../menu/nav-groups.ts';
import { sameMenuName } from '../../menu/places.ts';
import { ItemLink } from './item-link.tsx';

interface Props {
  section: NavSection;
  activePath: string | null;
  /** Only the section of the open screen begins unfolded. */
  sade: boolean;
}

export function SectionBlock({ section: { title, items }, activePath, sade }: Props) {
  const [only] = items;
  if (items.length === 1 && only && sameMenuName(only.title, title))
    return <ItemLink item={only} active={only.path === activePath} />;
  return <FoldingSection {...{ title, items, activePath, sade }} />;
}

function FoldingSection({ title, items, activePath, sade }: Omit<NavSection, 'id'> & Omit<Props, 'section'>) {
  const holdsActive = items.some(({ path }) => path === activePath);
  const [open, setOpen] = useState(!sade || holdsActive);
  const [heldActive, setHeldActive] = useState(holdsActive);
  if (holdsActive !== heldActive) {
    setHeldActive(holdsActive);
    if (holdsActive) setOpen(true);
  }
  const headingId = useId();
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for form fields
    <div role="group" aria-labelledby={headingId} className="grid gap-px">
      <button
        type="button"
        id={headingId}
        aria-expanded={open}
        onClick={() => setOpen(!open)}
        className="mt-1 flex h-6 min-w-0 items-center gap-1 rounded-md px-2 font-medium text-muted text-xs hover:bg-hover"
      >
        <span className="truncate uppercase tracking-wide">{title}</span>
        <ChevronDownIcon
          aria-hidden
          className={classes('ml-auto size-3 shrink-0 transition-transform', !open && '-rotate-90')}
        />
      </button>
      {open &&
        items.map((item) => <ItemLink key={item.path} item={item} active={item.path === activePath} />)}
    </div>
  );
}
