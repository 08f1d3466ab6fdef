/*
 * Folds a calculator's explanation in and out under a button, with the texts supplied by the
 * tool's configuration.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#kit/primitives/button.tsx';
import type { HesapToolConfig } from '../form/config.ts';

/**
 * Pairs a key of `explainer` with its heading, in display order. `as const` keeps the keys
 * literal, so the lookup below is checked by type.
 */
const BLOCKS = [
  ['purpose', 'Ne işe yarar'],
  ['data', 'Veriyi nereden alırım'],
  ['read', 'Sonucu nasıl okurum'],
  ['example', 'Örnek'],
] as const;

export function ExplainerPanel({ explainer }: Pick<HesapToolConfig, 'explainer'>) {
  // Starts closed on each mount; the choice isn't stored.
  const [open, setOpen] = useState(false);
  return (
    <div className="rounded-lg border bg-surface">
      <Button variant="ghost" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
        {open ? <ChevronDown /> : <ChevronRight />} Bu hesap ne işe yarar?
      </Button>
      {open && (
        <div className="grid grid-cols-2 gap-4 p-4 pt-2 text-sm">
          {BLOCKS.map(([key, heading]) => (
            <div key={key}>
              <h3 className="font-medium">{heading}</h3>
              <p className="text-muted">{explainer[key]}</p>
            </div>
          ))}
        </div>
      )}
    </div>
  );
}
