/*
 * Downloads the rulings on chosen laws and writes them to the store in one operation. The reading
 * runs in the prepare step through kaynaktanAl, which notes a failure for the source.
 * ozelgeleriYaz then saves the rulings one by one, notes the success and reports the counts.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { mevzuatOzelgeIndir } from '#shared/contracts/mevzuat/depo.ts';
import { formatInteger } from '#shared/text/display.ts';
import { kaydetMevzuatSurumu } from '../../db/stores/mevzuat/depo/write-text.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { type IndirilenOzelgeler, indirOzelgeler } from '../kaynak/rulings.ts';
import { yazKaynakDurumu } from '../kaynak/source-states.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { kaynaktanAl } from './download.ts';
import { ozelgeKaydi } from './records.ts';

export function registerOzelgeIndirHandler(router: Router, runtime: MevzuatRuntime): void {
  router.handle(
    mevzuatOzelgeIndir,
    (input, ctx, found: IndirilenOzelgeler) => ozelgeleriYaz(input, found, ctx),
    { prepare: (input) => kaynaktanAl(runtime, 'gib', () => indirOzelgeler(runtime.istemci, input)) },
  );
}

function ozelgeleriYaz(
  { kanunNolari }: InputOf<typeof mevzuatOzelgeIndir>,
  { ozelgeler, okunanSayfa, atlanan, bulunamayanKanunlar }: IndirilenOzelgeler,
  ctx: HandlerContext,
): ResultOf<typeof mevzuatOzelgeIndir> {
  ctx.requireUser();
  const okunan = ozelgeler.length;
  // The filter does the saving as it counts, so each ruling must pass through it exactly once. New
  // documents and new versions both count as yeni: 12 rulings with 9 unchanged give yeni 3 and
  // degismeyen 9.
  const yeni = ozelgeler.filter(
    (ozelge) =>
      kaydetMevzuatSurumu(ctx.repo, ozelgeKaydi(ozelge, ctx.now), 'GİB özelge listesinden indirildi')
        .sonuc !== 'degismedi',
  ).length;
  const degismeyen = okunan - yeni;
  yazKaynakDurumu(ctx.repo, 'gib', { at: ctx.now, ok: true, ileti: null });
  // One entry stands for the whole run, under a fixed id instead of a document's.
  auditRecord(ctx, {
    table: 'mevzuat_belgeleri',
    id: 'gib-ozelge',
    after: { kanunNolari, okunan, yeni, degismeyen },
  });
  // Begins with a space because it is appended to the outcome sentence.
  const missing = bulunamayanKanunlar.length
    ? ` GİB listesinde bulunamayan kanun numaraları: ${bulunamayanKanunlar.join(', ')}.`
    : '';
  // Finding no rulings is a normal result, and the source still counts as read.
  const outcome = okunan
    ? `${formatInteger(okunan)} özelge okundu: ${formatInteger(yeni)} yeni ya da güncellenmiş, ${formatInteger(degismeyen)} değişmemiş.`
    : 'Seçilen kanunlar için özelge bulunamadı.';
  return {
    ileti: outcome + missing,
    sayfaSayisi: okunanSayfa,
    okunan,
    yeni,
    degismeyen,
    atlanan,
    bulunamayanKanunlar,
  };
}
