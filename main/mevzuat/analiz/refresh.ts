// Looks the cards' articles up again: the legislation store may have their texts by now.
import type { MevzuatKarti } from '../../db/stores/mevzuat/cards.ts';
import { listMevzuatKartlari, yenileMevzuatKartOnceki } from '../../db/stores/mevzuat/cards.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { kartKaynagi } from './card-rows.ts';
import { type OncekiHal, oncekiHalleriKur, oncekiYamasi } from './previous-text.ts';
import { analiziAl } from './resume.ts';
import { okuBolumler } from './stored-json.ts';

export interface YeniHal {
  row: MevzuatKarti;
  hal: OncekiHal;
}

export async function oncekiHalleriHazirla(
  { db }: Pick<HandlerContext, 'db'>,
  runtime: MevzuatRuntime,
  analizId: string,
): Promise<YeniHal[]> {
  // The cards stand in the order of the sections; two laws of one day may share their title.
  const laws = okuBolumler(analiziAl(db, analizId).bolumJson).flatMap(({ kartSayisi, kanunNo }) =>
    Array.from({ length: kartSayisi }, () => kanunNo),
  );
  const cards = listMevzuatKartlari(db, analizId).filter(({ tur }) => tur === 'degisiklik');
  const found = await oncekiHalleriKur(
    runtime,
    cards.map(kartKaynagi),
    ({ row }) => laws[row.sira - 1] ?? null,
  );
  return found.map(({ kart, hal }) => ({ row: kart.row, hal }));
}

/**
 * Once the law is downloaded with its change, the text before the change is only here: it isn't given up for one in
 * which the change can't be carried out any more, or which no longer has the article.
 */
const keepsEarlierText = (row: MevzuatKarti, { metinler }: OncekiHal): boolean =>
  row.oncekiDurum === 'depoda' &&
  (metinler.durum === 'depoda'
    ? metinler.onceki === null || (metinler.yeniHali === null && row.yeniHali !== null)
    : row.oncekiMetin !== null);

const COMPARED = ['oncekiDurum', 'hedefBelgeId', 'oncekiSurumNo', 'oncekiSha256', 'farkJson'] as const;

export function oncekiHalleriYaz(found: readonly YeniHal[], analizId: string, ctx: HandlerContext) {
  let guncellenen = 0;
  for (const { row, hal } of found) {
    const patch = oncekiYamasi(hal);
    if (keepsEarlierText(row, hal) || COMPARED.every((field) => patch[field] === row[field])) continue;
    const hedefAd = kartKaynagi(row).hedef?.ad ?? hal.belge?.ad ?? null;
    yenileMevzuatKartOnceki(ctx.repo, row.id, { ...patch, hedefAd }, 'Önceki hal depodan yeniden bağlandı');
    guncellenen++;
  }
  const depodaYok = found.filter(({ hal }) => hal.metinler.durum === 'belge_yok').length;
  auditRecord(ctx, {
    table: 'mevzuat_degisiklik_kartlari',
    id: analizId,
    after: { guncellenen, depodaYok },
  });
  return { guncellenen, depodaYok, ileti: outcome(guncellenen, depodaYok) };
}

function outcome(updated: number, missing: number): string {
  if (updated)
    return `${updated} kartın önceki hali depodan yeniden bağlandı.${missing ? ` ${missing} kartın belgesi hâlâ depoda yok.` : ''}`;
  return missing
    ? `Önceki hali depoda olmayan ${missing} kart var; ilgili mevzuatı indirdikten sonra yeniden deneyin.`
    : 'Kartların önceki halleri zaten güncel.';
}
