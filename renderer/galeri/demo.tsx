/*
 * Provides what the gallery samples share: a titled frame, and a generator of loan rows. The rows
 * depend on the index alone, so the same count gives the same rows each time.
 */
import type { ReactNode } from 'react';

/** Frames a sample of the gallery. */
export function Demo({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section
      aria-label={title}
      className="grid min-w-0 content-start gap-3 rounded-lg border border-dashed p-4"
    >
      <h2 className="font-mono text-accent text-sm">{title}</h2>
      {children}
    </section>
  );
}

const BANKS = ['Ziraat Bankası', 'Türkiye İş Bankası', 'Garanti BBVA', 'Yapı Kredi', 'Akbank'] as const;

export interface DemoRow {
  id: string;
  bank: string;
  product: string;
  due: string;
  /**
   * In minor units and negative for every seventh row, starting at index 3: (12,500,000 + 3 ×
   * 125,000) × -1 = -12,875,000.
   */
  amountMinor: number;
  currency: string;
}

/** Made-up loans for tables. */
export const demoRows = (count: number): DemoRow[] =>
  Array.from({ length: count }, (_, index) => ({
    id: `satir-${index}`,
    bank: BANKS[index % BANKS.length] ?? BANKS[0],
    product: index % 2 ? 'Rotatif kredi' : 'Taksitli ticari kredi',
    due: `2026-${String((index % 12) + 1).padStart(2, '0')}-15`,
    amountMinor: (12_500_000 + 125_000 * index) * (index % 7 === 3 ? -1 : 1),
    currency: index % 5 ? 'TRY' : 'USD',
  }));
