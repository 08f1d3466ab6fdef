/*
 * Sorts the open notes of one direction by how far their due dates lie from a given day, and
 * totals them by currency. Status on that day comes from the notes module; a watched note is set
 * apart before its due date is looked at. The remaining notes fall into buckets, from which the
 * overdue and upcoming groups are then put together.
 */
import { payDayOf } from '../../dates/due-day.ts';
import { daysBetween } from '../../dates/iso-date.ts';
import { defined } from '../../money/defined.ts';
import { figure } from '../../money/figure.ts';
import { fromMinor, sumMinor } from '../../money/minor.ts';
import { compareText } from '../../text/folding.ts';
import {
  type EngineSenet,
  SENET_IZLEME_DURUMLARI,
  type SenetYonu,
  senetSource,
  senetTarihteAcikMi,
  senetTarihtekiDurumu,
} from './notes.ts';

/** The bucket of the coming week. */
export const SENET_BU_HAFTA_KOVASI = 'gun_0_7';

/** Each holds the day counts up to its own that no earlier one holds; an overdue note counts below zero. */
export const SENET_YASLANDIRMA_KOVALARI = defined(
  [
    { id: 'gecmis_30_ustu', label: '30 günden çok geçmiş', tur: 'gecmis', sonGun: -31 },
    { id: 'gecmis_1_30', label: '1–30 gün geçmiş', tur: 'gecmis', sonGun: -1 },
    { id: SENET_BU_HAFTA_KOVASI, label: '7 gün içinde', tur: 'yaklasan', sonGun: 7 },
    { id: 'gun_8_30', label: '8–30 gün', tur: 'yaklasan', sonGun: 30 },
    { id: 'gun_31_90', label: '31–90 gün', tur: 'yaklasan', sonGun: 90 },
    { id: 'gun_90_ustu', label: '90 günden uzun', tur: 'yaklasan', sonGun: Infinity },
  ],
  'Vade takibi için gösterim aralıklarıdır; yasal bir sınır değildir.',
  '2026-01-01',
);

/**
 * Takes the first bucket whose last day isn't exceeded, so the buckets must stay in ascending
 * order: -31 is gecmis_30_ustu, -30 is gecmis_1_30, 0 is gun_0_7 and 8 is gun_8_30. Infinity
 * catches the rest; null has no bucket.
 */
export const kovaBul = (days: number | null) =>
  days === null ? undefined : SENET_YASLANDIRMA_KOVALARI.value.find(({ sonGun }) => days <= sonGun);

/** One total for each currency, by its code. */
export const toplamlaBirlestir = (senetler: readonly EngineSenet[]) =>
  Array.from(
    Map.groupBy(senetler, ({ para }) => para),
    ([currency, own]) => ({
      currency,
      figure: figure(fromMinor(sumMinor(own.map(({ tutarMinor }) => tutarMinor))), own.map(senetSource), {
        unit: 'para',
      }),
    }),
  ).sort((a, b) => compareText(a.currency, b.currency));

export function senetYaslandirma(senetler: readonly EngineSenet[], direction: SenetYonu, date: string) {
  // A note issued after the day didn't exist yet, so it is left out even though its status would
  // read as open.
  const open = senetler.filter(
    (senet) => senet.yon === direction && senet.duzenlemeTarihi <= date && senetTarihteAcikMi(senet, date),
  );
  // Days run to the pay day of the due date, not to the due date itself. Without a day count the
  // key is undefined: such a note counts among the open ones but in no bucket.
  const places = Map.groupBy(open, (senet) =>
    SENET_IZLEME_DURUMLARI.includes(senetTarihtekiDurumu(senet, date))
      ? 'izleme'
      : kovaBul(daysBetween(date, payDayOf(senet.vade)))?.id,
  );
  // Built from the bucket list and not from the groups, so an empty bucket still appears, with a
  // count of 0.
  const buckets = SENET_YASLANDIRMA_KOVALARI.value.map(({ id, label, tur }) => ({
    id,
    label,
    tur,
    held: places.get(id) ?? [],
  }));
  const ofKind = (kind: string) => buckets.flatMap(({ tur, held }) => (tur === kind ? held : []));
  const [watched, overdue, upcoming] = [places.get('izleme') ?? [], ofKind('gecmis'), ofKind('yaklasan')];
  // A protested note and others at -5, 3 and 40 days give 4 open: 1 watched, 1 overdue and 2
  // upcoming.
  return {
    direction,
    acikAdet: open.length,
    acikToplamlar: toplamlaBirlestir(open),
    izlemeAdet: watched.length,
    izlemeToplamlar: toplamlaBirlestir(watched),
    gecmisAdet: overdue.length,
    gecmisToplamlar: toplamlaBirlestir(overdue),
    yaklasanAdet: upcoming.length,
    yaklasanToplamlar: toplamlaBirlestir(upcoming),
    kovalar: buckets.map(({ held, ...bucket }) => ({
      ...bucket,
      adet: held.length,
      toplamlar: toplamlaBirlestir(held),
    })),
  };
}
