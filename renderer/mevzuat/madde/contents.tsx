/*
 * Lists the articles as buttons and reports a click through onOpen; which one is selected is the
 * caller's to keep. After a change of selection an effect scrolls the list to the selected row,
 * finding it by its aria-current attribute.
 */
import { useEffect, useRef } from 'react';
import { classes } from '#kit/classes.ts';
import type { MaddeYaniti } from '#shared/contracts/mevzuat/metin.ts';

interface Props {
  items: MaddeYaniti['icindekiler'];
  selected: string | null;
  onOpen(anahtar: string): void;
}

/** The articles of the text; the one that is read stays in sight. */
export function Contents({ items, selected, onOpen }: Props) {
  const list = useRef<HTMLUListElement>(null);
  useEffect(() => {
    // Unselected rows have no aria-current at all, so the match is the selected one. The list is
    // positioned (relative), which makes offsetTop count from its top: a row at 900 in a list 540
    // high scrolls to 720 and so stands a third of the way down.
    const row = selected && list.current?.querySelector<HTMLElement>('[aria-current]');
    // Only the list scrolls: the page stays where the reader is.
    if (row && list.current) list.current.scrollTop = row.offsetTop - list.current.clientHeight / 3;
  }, [selected]);
  return (
    <nav aria-label="İçindekiler">
      <ul
        ref={list}
        className="relative max-h-[34rem] overflow-y-auto rounded-lg border bg-surface py-1 text-sm"
      >
        {items.map(({ anahtar, etiket, baslik, yururluk }) => (
          <li key={anahtar}>
            <button
              type="button"
              aria-current={anahtar === selected || undefined}
              className={classes(
                'w-full px-3 py-1 text-left hover:bg-hover',
                anahtar === selected && 'bg-accent-soft font-medium',
                yururluk === 'mulga' && 'text-muted line-through',
              )}
              onClick={() => onOpen(anahtar)}
            >
              {etiket}
              {baslik && <span className="block truncate text-muted text-xs">{baslik}</span>}
            </button>
          </li>
        ))}
      </ul>
    </nav>
  );
}
