/*
 * Turns a band code into a status badge. A code that bandKey resolves gets its own badge, and one
 * that it doesn't gives the fallback.
 */
import type { ReactNode } from 'react';
import { bandKey } from '#kit/figures/bands.ts';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { NOT_APPLICABLE_BAND_CODE } from '#shared/analiz/bands.ts';

const NOT_APPLICABLE_TEXT =
  'Oranın tabanı bu işletmede yok (stok, ticari alacak ya da finansman gideri); oran sağlık puanına katılmaz.';

interface Props {
  band: string | null;
  label?: string | null;
  /** Stands for a value without a band. */
  fallback?: ReactNode;
}

export function BandBadge({ band, label, fallback = null }: Props) {
  // Tested before bandKey, so neither label nor fallback has a say for this code.
  if (band === NOT_APPLICABLE_BAND_CODE)
    return <StatusBadge label="Uygulanmaz" description={NOT_APPLICABLE_TEXT} />;
  const key = bandKey(band);
  return key ? <StatusBadge band={key} label={label ?? undefined} /> : fallback;
}
