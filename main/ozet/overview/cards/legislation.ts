/*
 * Shows what changed on the day in the legislation that is followed, from two sources: the day's
 * scan and the cards of the watch list. The two main readings run through a guard that logs a
 * failure and goes on with null, so the overview still gets a card. Scan rows come before card
 * rows, and the list is cut after joining while the count covers both. An empty result is worded
 * by whether a scan took place, because silence without a scan proves nothing.
 */
import { MEVZUAT_DEGISIKLIKLER_ROUTE } from '#shared/mevzuat/yerler.ts';
import { filled, locked, step, waiting } from '#shared/ozet/overview/card-state.ts';
import type { OverviewSummary } from '#shared/ozet/overview/cards.ts';
import { sharedDataOf } from '../../../db/shared-data.ts';
import { mevzuatEtkiSayilari } from '../../../db/stores/mevzuat/impacts.ts';
import { izlemeListesiKur } from '../../../mevzuat/izleme/watch-list.ts';
import { gununDegisiklikleri } from '../../../mevzuat/tarama/changes.ts';
import { okuTaramaDurumu } from '../../../mevzuat/tarama/state.ts';
import type { OverviewView } from './view.ts';

const MEVZUAT_SATIR_SINIRI = 5;

type Card = OverviewSummary['mevzuatBugun'];
type Item = Card['items'][number];

/** What of the followed legislation changed on the day. */
export function mevzuatBugunKarti({ ctx, asOf, closed }: OverviewView): Card {
  const link = { path: MEVZUAT_DEGISIKLIKLER_ROUTE };
  const empty = { tarih: asOf, tarandi: false, sonTarama: null, degisiklikSayisi: 0, acikEtki: 0, items: [] };
  // Nothing is read for a closed module; the empty values keep the shape and the day.
  if (closed.uyum) return { ...locked(closed.uyum), ...empty, link };
  const db = sharedDataOf(ctx.db);
  /** The rest of the page holds without this part. */
  const read = <Part>(what: string, reader: () => Part): Part | null => {
    try {
      return reader();
    } catch (failure) {
      ctx.logger.error(`Genel Bakış: ${what} okunamadı`, failure);
      return null;
    }
  };
  const day = read('izleme taraması değişiklikleri', () => gununDegisiklikleri(db, asOf));
  // A failed reading goes on as an empty list of changes, so the watch list can still fill the
  // card.
  const found = day?.degisiklikler ?? [];
  // Scan rows carry zeros for cards and open impacts, as these are known for watch list rows
  // alone; kaynak tells the two apart.
  const scanned = found.map(
    ({ ad, belgeEtiketi }): Item => ({ ad, belgeEtiketi, kartSayisi: 0, acikEtki: 0, kaynak: 'tarama' }),
  );
  // Shared by both results below. If the watch list fails, the scan's own rows and count are still
  // shown under the waiting text.
  const known = {
    ...empty,
    link,
    tarandi: day?.tarandi ?? false,
    sonTarama: okuTaramaDurumu(db).basariliZaman,
    degisiklikSayisi: scanned.length,
    items: scanned.slice(0, MEVZUAT_SATIR_SINIRI),
  };
  const rows = read('mevzuat izleme listesi', () => izlemeListesiKur(db, false, asOf).satirlar);
  if (!rows)
    return {
      ...waiting('Mevzuat izleme listesi okunamadı; Mevzuat > Değişiklikler ekranından kontrol edin.', null),
      ...known,
    };
  // Only entries with at least one card count as changed; the rest of the watch list is left out.
  const changed = rows
    .filter(({ kartSayisi }) => kartSayisi > 0)
    .map(
      ({ ad, belgeEtiketi, kartSayisi, acikEtki }): Item => ({
        ad,
        belgeEtiketi,
        kartSayisi,
        acikEtki,
        kaynak: 'kart',
      }),
    );
  // Scan rows keep their place when the list is cut. With 3 from the scan and 4 from cards, the
  // count is 7 and the items are the 3 and the first 2 cards.
  const all = [...scanned, ...changed];
  const { yeni, incelendi } = mevzuatEtkiSayilari(db);
  // The order of the spreads matters: the count and items given after known replace those that
  // cover the scan alone.
  return {
    ...stateOf(all.length, known.tarandi),
    ...known,
    degisiklikSayisi: all.length,
    // Not the sum of the rows: a law's own row repeats those of its articles.
    acikEtki: yeni + incelendi,
    items: all.slice(0, MEVZUAT_SATIR_SINIRI),
  };
}

/**
 * Changes win over the scan state, since cards can exist on a day without a scan. Only the
 * unscanned case offers a step to take.
 */
function stateOf(changes: number, scanned: boolean) {
  if (changes) return filled();
  if (scanned) return filled('Bugün izlenen mevzuatta değişiklik yok.');
  return filled(
    'Bugün mevzuat taraması yapılmadı; bu, değişiklik olmadığı anlamına gelmez.',
    step(
      'Bugünü tara',
      'Mevzuat > Değişiklikler ekranında “Şimdi denetle” ile izlediğiniz kanunları bugün için tarayın.',
      MEVZUAT_DEGISIKLIKLER_ROUTE,
    ),
  );
}
