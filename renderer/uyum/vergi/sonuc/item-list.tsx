/*
 * Shows labelled figures as a definition list and settles how many decimals a rate gets. For units
 * other than `yuzde`, `decimalsOf` gives undefined and so leaves the choice to the component that
 * draws the figure.
 */
import { Figure } from '#kit/figures/figure.tsx';
import { percentPlaces } from '#shared/vergi/hesap/texts.ts';
import type { VergiKalemiDto } from '#shared/vergi/hesap/transfer.ts';

/** A rate shows all its digits: 0,948 % is not 0,9 %. */
export const decimalsOf = ({ figure: { unit, value } }: VergiKalemiDto) =>
  unit === 'yuzde' ? percentPlaces(value ?? 0) : undefined;

/**
 * Keys must be unique within one list, as React tells the items apart by them.
 */
export function ItemList({ kalemler }: { kalemler: readonly VergiKalemiDto[] }) {
  // Callers can pass an empty list without leaving an empty frame behind.
  if (!kalemler.length) return null;
  return (
    <dl className="grid grid-cols-[repeat(auto-fill,minmax(22rem,1fr))] gap-x-8 text-sm">
      {kalemler.map((kalem) => (
        <div key={kalem.key} className="flex min-h-9 items-center justify-between gap-4 border-b py-1">
          <dt className="min-w-0">
            {kalem.label}
            {kalem.aciklama && <span className="block text-muted text-xs">{kalem.aciklama}</span>}
          </dt>
          <dd>
            <Figure value={kalem.figure} decimals={decimalsOf(kalem)} />
          </dd>
        </div>
      ))}
    </dl>
  );
}
