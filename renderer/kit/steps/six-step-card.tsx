/*
 * Lays out the explanation of one figure as a titled card of six labelled steps. Five of them
 * arrive as ready nodes from the caller; the evidence alone comes as data, which the card turns
 * into a list with one row per line. Everything is drawn from the props and no state is kept here.
 * The labelled section around each step is exported too, so it can stand outside a card.
 */
import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import type { BandKey } from '../figures/bands.ts';
import { StatusBadge } from '../page/status-badge.tsx';
import { Button } from '../primitives/button.tsx';

export interface EvidenceLine {
  label: string;
  /**
   * Only undefined leaves the value out of the row.
   */
  value?: string;
  /** Opens the evidence. */
  onOpen?(): void;
}

interface Props {
  title: string;
  /**
   * Without a band the header holds the title alone.
   */
  band?: BandKey;
  durum: ReactNode;
  /**
   * Rows are keyed by their position, so state added to a row would stay with the place and not
   * with the line when the order changes.
   */
  kanit: readonly EvidenceLine[];
  neden: ReactNode;
  etki: ReactNode;
  aksiyon: ReactNode;
  hedef: ReactNode;
  className?: string;
}

/** Explains a figure from its state to the aim. */
export function SixStepCard({ title, band, durum, kanit, neden, etki, aksiyon, hedef, className }: Props) {
  return (
    <article aria-label={title} className={classes('rounded-lg border bg-surface shadow-raised', className)}>
      <header className="flex flex-wrap items-center justify-between gap-2 border-b px-4 py-3">
        <h3 className="font-semibold">{title}</h3>
        {band && <StatusBadge band={band} />}
      </header>
      <div className="grid gap-x-8 gap-y-4 p-4 md:grid-cols-2">
        <Step label="Durum">{durum}</Step>
        <Step label="Kanıt">
          <ul className="grid gap-1">
            {kanit.map((line, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: an account may stand twice
              <Evidence key={index} {...line} />
            ))}
          </ul>
        </Step>
        <Step label="Neden">{neden}</Step>
        <Step label="Etki">{etki}</Step>
        <Step label="Aksiyon">{aksiyon}</Step>
        <Step label="Hedef">{hedef}</Step>
      </div>
    </article>
  );
}

export function Step({ label, children }: { label: string; children: ReactNode }) {
  return (
    <section aria-label={label} className="grid min-w-0 content-start gap-1">
      <h4 className="font-medium text-muted text-xs uppercase tracking-wide">{label}</h4>
      <div>{children}</div>
    </section>
  );
}

/**
 * Without `onOpen` the label is plain text, so the keyboard never stops at a row that leads
 * nowhere. A long label wraps while the value keeps its width.
 */
function Evidence({ label, value, onOpen }: EvidenceLine) {
  return (
    <li className="flex items-baseline justify-between gap-4">
      {onOpen ? (
        <Button variant="link" className="min-w-0 whitespace-normal text-left" onClick={onOpen}>
          {label}
        </Button>
      ) : (
        <span className="min-w-0">{label}</span>
      )}
      {value !== undefined && <span className="shrink-0 tabular-nums">{value}</span>}
    </li>
  );
}
