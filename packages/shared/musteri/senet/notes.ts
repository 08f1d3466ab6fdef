/*
 * Defines the directions and statuses of promissory notes and works out which status a note had on
 * a given day. Whether a note was open then follows from that status and its direction. Dates are
 * compared as text, so they have to be in year-month-day form.
 */
import type { Doubted } from '../../data/repeated.ts';
import { fromMinor } from '../../money/minor.ts';
import { type SourceRef, src } from '../../money/source-ref.ts';

export const SENET_YONLERI = ['alacak', 'borc'] as const;
export type SenetYonu = (typeof SENET_YONLERI)[number];
export const SENET_YON_ADLARI: Readonly<Record<SenetYonu, string>> = {
  alacak: 'Alacak senetleri',
  borc: 'Borç senetleri',
};

export const SENET_DURUMLARI = [
  'portfoyde',
  'protesto',
  'tahsil_edildi',
  'ciro_edildi',
  'iade_edildi',
  'odendi',
  'arsiv',
] as const;
export type SenetDurumu = (typeof SENET_DURUMLARI)[number];
/**
 * Where a note of either direction begins, and the status assumed when no recorded change applies.
 */
export const ILK_DURUM = 'portfoyde';

export const SENET_DURUM_ADLARI: Readonly<Record<SenetDurumu, string>> = {
  portfoyde: 'Portföyde',
  protesto: 'Protestolu',
  tahsil_edildi: 'Tahsil edildi',
  ciro_edildi: 'Ciro edildi',
  iade_edildi: 'İade edildi',
  odendi: 'Ödendi',
  arsiv: 'Arşivde',
};

export const SENET_DURUMLARI_YONE_GORE: Readonly<Record<SenetYonu, readonly SenetDurumu[]>> = {
  alacak: ['portfoyde', 'tahsil_edildi', 'ciro_edildi', 'iade_edildi', 'protesto', 'arsiv'],
  borc: ['portfoyde', 'odendi', 'protesto', 'arsiv'],
};

/** Open, but watched apart from the due dates. */
export const SENET_IZLEME_DURUMLARI: readonly SenetDurumu[] = ['protesto'];

/**
 * A status added to the watched list counts as open only in the directions that allow it.
 */
export const senetAcikMi = (yon: SenetYonu, durum: SenetDurumu): boolean =>
  SENET_DURUMLARI_YONE_GORE[yon].includes(durum) &&
  (durum === ILK_DURUM || SENET_IZLEME_DURUMLARI.includes(durum));

export interface SenetDegisikligi {
  durum: SenetDurumu;
  /** None for the note's entry. */
  tarih: string | null;
}

export interface EngineSenet extends Doubted {
  id: string;
  senetNo: string;
  yon: SenetYonu;
  karsiTaraf: string;
  duzenlemeTarihi: string;
  vade: string;
  tutarMinor: number;
  para: string;
  durum: SenetDurumu;
  /**
   * Read only when the note has no history.
   */
  durumTarihi: string | null;
  /**
   * Must run from oldest to newest, since the last fitting change wins.
   */
  durumGecmisi?: readonly SenetDegisikligi[] | undefined;
}

/** Only a wrong note is archived: it never was one. A note that returns from the archive never was there. */
export function senetTarihtekiDurumu(
  { durum, durumTarihi, durumGecmisi }: EngineSenet,
  date: string,
): SenetDurumu {
  if (durum === 'arsiv') return durum;
  const changes = durumGecmisi ?? [{ durum, tarih: durumTarihi }];
  // With protesto on 10 February and odendi on 1 March, 15 February gives protesto. A change
  // counts from its own day on, and one without a date always fits.
  const held = changes.findLast(
    (change) => change.durum !== 'arsiv' && (!change.tarih || change.tarih <= date),
  );
  // Before the first dated change the note was in its initial status: one collected on 1 March,
  // without a history, was still portfoyde in February.
  return held?.durum ?? ILK_DURUM;
}

/**
 * The issue date isn't looked at here; callers that need it must test it themselves.
 */
export const senetTarihteAcikMi = (senet: EngineSenet, date: string): boolean =>
  senetAcikMi(senet.yon, senetTarihtekiDurumu(senet, date));

export const senetSource = ({ id, senetNo, vade, tutarMinor, doubt }: EngineSenet): SourceRef =>
  src('kayit', id, `Senet ${senetNo}`, {
    table: 'promissory_notes',
    date: vade,
    amount: fromMinor(tutarMinor),
    doubt,
  });
