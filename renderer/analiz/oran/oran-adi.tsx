import { type ReactNode, useState } from 'react';
import { classes } from '#kit/classes.ts';
import { useOranKatalogu } from './catalog.ts';
import { RatioInfoWindow, type RatioScope } from './info-window.tsx';

interface Props extends RatioScope {
  code: string;
  /** In place of the ratio's own name. */
  children?: ReactNode;
  className?: string;
}

/** For a code that may be no ratio's: its content leads somewhere only when the catalogue knows it. */
export function KatalogOranAdi(props: Props & { children: ReactNode }) {
  return useOranKatalogu().has(props.code) ? <OranAdi {...props} /> : props.children;
}

/** The name of a ratio; it opens what there is to know of it, without leaving the screen. */
export function OranAdi({ code, children, className, ...scope }: Props) {
  const [open, setOpen] = useState(false);
  const name = useOranKatalogu().get(code) ?? code;
  return (
    <>
      <button
        type="button"
        data-oran-kodu={code}
        aria-haspopup="dialog"
        title="Oran bilgisini aç: nedir, olması gereken, bu şirkette, ne yapmalı"
        className={classes(
          'inline rounded-sm text-left underline decoration-field-border decoration-dotted underline-offset-4 hover:text-accent hover:decoration-accent focus-visible:-outline-offset-2',
          className,
        )}
        onClick={() => setOpen(true)}
      >
        {children ?? name}
      </button>
      {open && <RatioInfoWindow code={code} name={name} onClose={() => setOpen(false)} {...scope} />}
    </>
  );
}
