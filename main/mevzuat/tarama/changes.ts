// What the last days brought that may concern a followed law, day by day.
import type { DegisikliklerView } from '#shared/contracts/mevzuat/tarama.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { GAZETE_OGE_TUR_ADLARI, isGazeteOgeTuru } from '#shared/mevzuat/gazete/belge/turler.ts';
import {
  type EslesmeNedeni,
  gazeteOgesiIzlenenle,
  type IzlenenBelge,
  torbaKanunMu,
} from '#shared/mevzuat/izleme/izleme.ts';
import { ayiklaFihrist } from '#shared/mevzuat/kaynak/gazete/fihrist.ts';
import type { TaramaDurumu, YeniOzelgeKaydi } from '#shared/mevzuat/tarama/denetim.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import type { Db } from '../../db/connection.ts';
import {
  listMevzuatGazeteSayilari,
  type MevzuatGazeteSayisi,
} from '../../db/stores/mevzuat/depo/gazette-issues.ts';
import { izlenenBelgeler } from '../izleme/followed-texts.ts';
import { previousOf } from './missed-issues.ts';
import { okuAyar, okuTaramaDurumu, okuYeniOzelgeler } from './state.ts';

/**
 * The number of days in the view, today included. With four issues allowed per day, at most 56 are
 * loaded.
 */
const SHOWN_DAYS = 14;
/** Days have repeated issues, too. */
const MOST_ISSUES = SHOWN_DAYS * 4;

/**
 * The reason shown to the user for a match. The record type makes a new reason fail the type check
 * until it has a sentence here.
 */
const NEDENLER: Readonly<Record<EslesmeNedeni, string>> = {
  'kanun-no': 'Başlık bu kanunun numarasıyla yayımlandı.',
  sayili: 'Başlıkta numarası geçiyor.',
  ad: 'Başlıkta adı geçiyor.',
  konu: 'Başlıkta bu kanunun bir konusu geçiyor.',
};

const TORBA_KANUN = 'Birden çok kanunu değiştiriyor; hangileri olduğu başlıkta yazmıyor, metnine bakın.';

type Gun = DegisikliklerView['gunler'][number];

/**
 * Turns an issue's headings into entries, one for each followed law that a heading matches. A
 * heading that matches two laws gives two entries, and one without a match usually gives none.
 */
const basliklari = (
  { id, fihristJson }: MevzuatGazeteSayisi,
  followed: readonly IzlenenBelge[],
): Gun['basliklar'] =>
  ayiklaFihrist(fihristJson).flatMap((item) => {
    const heading = {
      baslik: item.baslik,
      turAdi: isGazeteOgeTuru(item.tur) ? GAZETE_OGE_TUR_ADLARI[item.tur] : item.tur,
      url: item.url,
    };
    // The key carries the law as well as the issue and the heading's position, so two entries from
    // one heading stay distinct.
    const matches = gazeteOgesiIzlenenle(item, followed).map(({ belge, neden }) => ({
      ...heading,
      anahtar: `${id}:${item.sira}:${belge.tur}:${belge.no}`,
      izlenen: belge.ad ? `${belge.etiket} (${belge.ad})` : belge.etiket,
      neden: NEDENLER[neden],
    }));
    // A law that amends several others may concern a followed one without naming it. It gets one
    // general entry, but only when no direct match was found, so the same heading isn't listed in
    // both ways.
    if (matches.length || !torbaKanunMu(item, followed)) return matches;
    return [
      { ...heading, anahtar: `${id}:${item.sira}`, izlenen: 'İzlediğiniz kanunlar', neden: TORBA_KANUN },
    ];
  });

/** On a holiday none may appear: the next one's page leads to the one before. */
const hadNoIssue = (day: string, issues: readonly MevzuatGazeteSayisi[]): boolean =>
  issues.some(({ tarih, fihristJson }) => tarih > day && (previousOf(fihristJson) ?? day) < day);

/**
 * Puts one day together from its issues, repeated ones included, and the rulings found by that
 * day's scan. A day counts as read if an issue is stored or if a later issue shows that none
 * appeared. The second case matters for holidays, which would otherwise be listed as unread.
 */
function gunOf(
  tarih: string,
  issues: readonly MevzuatGazeteSayisi[],
  rulings: readonly YeniOzelgeKaydi[],
  followed: readonly IzlenenBelge[],
): Gun {
  const ofDay = issues.filter((issue) => issue.tarih === tarih);
  const basliklar = ofDay.flatMap((issue) => basliklari(issue, followed));
  const ozelgeler = rulings.filter(({ tarama }) => tarama === tarih);
  // Example: nothing is stored for the 2nd, and the issue of the 3rd names the 1st as the one
  // before. As the 1st is earlier than the 2nd, the 2nd had no issue. If the earlier date can't be
  // told, the day stays unread. ISO dates compare correctly as strings.
  const isFree = !ofDay.length && hadNoIssue(tarih, issues);
  const okundu = isFree || ofDay.length > 0;
  return {
    tarih,
    okundu,
    ileti: isFree
      ? 'Bu gün Resmî Gazete yayımlanmadı.'
      : gunIletisi(okundu, basliklar.length, followed.length),
    basliklar,
    ozelgeler,
  };
}

/**
 * The order matters: an unread day must not be reported as without changes, and an empty watch
 * list must not look like a search that found nothing.
 */
function gunIletisi(read: boolean, found: number, followed: number): string {
  if (!read) return 'Bu günün Resmî Gazete sayısı okunmadı; değişiklik olup olmadığı bilinmiyor.';
  if (!followed) return 'Sayı okundu; izleme listesi boş olduğu için başlıklar eşleştirilmedi.';
  return found
    ? `${found} başlık izlediğiniz kanunlarla ilgili olabilir.`
    : 'Sayı okundu; izlediğiniz kanunların adı ya da numarası başlıklarda geçmiyor.';
}

/**
 * Says what is known about today, in order of certainty. Findings are told even if the scan isn't
 * complete, and "nothing found" is said only after a scan. late is part of found, not added to it:
 * 5 found with 2 late means 3 from today.
 */
function ozetIletisi(
  tarama: TaramaDurumu,
  scannedToday: boolean,
  { found, late, followed }: { found: number; late: number; followed: number },
): string {
  if (!followed) return 'İzleme listesi boş; Resmî Gazete başlıkları hiçbir kanunla eşleştirilmiyor.';
  if (found)
    return `Bugün izlediğiniz kanunlarla ilgili olabilecek ${found} başlık ya da özelge var.${late ? ` ${late} tanesi önceki günlerin bugün okunan sayılarında.` : ''}`;
  if (scannedToday)
    return 'Bugünün sayısı ve özelgeler tarandı; izlediğiniz kanunlarla ilgili başlık çıkmadı.';
  return tarama.durum === 'yok'
    ? 'Resmî Gazete ve özelgeler henüz hiç taranmadı.'
    : 'Bugünün taraması tamamlanmadı; bugün değişiklik olup olmadığı henüz bilinmiyor.';
}

/** A check by who may write no findings reads the sources, too; the program only goes through them once more. */
function tarandiMi({ durum, zaman, basariliZaman }: TaramaDurumu, tarih: string): boolean {
  // Times are turned into local days before comparing, as the stored time may fall on another date
  // in UTC.
  const isThen = (time: string | null) => time !== null && localDateIso(new Date(time)) === tarih;
  return isThen(basariliZaman) || (durum === 'basarili' && isThen(zaman));
}

/** Headings of earlier days that were first read on this one: repeated issues come out after a day's scan. */
const gecOkunanlar = (
  day: string,
  issues: readonly MevzuatGazeteSayisi[],
  followed: readonly IzlenenBelge[],
) =>
  issues
    .filter(({ tarih, createdAt }) => tarih < day && localDateIso(new Date(createdAt)) === day)
    .flatMap((issue) => basliklari(issue, followed).map((heading) => ({ ...heading, tarih: issue.tarih })));

/** One day for the home screen: the headings that may concern a followed text, and the new rulings. */
export function gununDegisiklikleri(db: Db, tarih: string) {
  // Uses the same day builder as the full view, so the home screen and the view agree on what
  // matches. Headings read late are added with the date of their own issue, since they don't
  // belong to this day's gazette.
  const [issues, followed] = [listMevzuatGazeteSayilari(db, MOST_ISSUES), izlenenBelgeler(db)];
  const { basliklar, ozelgeler } = gunOf(tarih, issues, okuYeniOzelgeler(db), followed);
  return {
    tarandi: tarandiMi(okuTaramaDurumu(db), tarih),
    degisiklikler: [
      ...basliklar.map(({ baslik, izlenen }) => ({ ad: baslik, belgeEtiketi: izlenen })),
      ...gecOkunanlar(tarih, issues, followed).map((late) => ({
        ad: late.baslik,
        belgeEtiketi: `${late.izlenen} · ${formatDateTR(late.tarih)}`,
      })),
      ...ozelgeler.map(({ baslik, kanunNo }) => ({ ad: baslik, belgeEtiketi: `${kanunNo} sayılı Kanun` })),
    ],
  };
}

export function degisiklikleriKur(db: Db, now: Date, agAcik: boolean): DegisikliklerView {
  const bugun = localDateIso(now);
  const tarama = okuTaramaDurumu(db);
  const followed = izlenenBelgeler(db);
  const issues = listMevzuatGazeteSayilari(db, MOST_ISSUES);
  const rulings = okuYeniOzelgeler(db);
  // Today comes first and older days follow; the index arithmetic below relies on this order.
  const days = Array.from({ length: SHOWN_DAYS }, (_, index) => addDays(bugun, -index));
  const gunler = days.map((day) => gunOf(day, issues, rulings, followed));
  const [today] = gunler;
  const late = gecOkunanlar(bugun, issues, followed).length;
  // Sums today's headings, today's rulings and late headings from earlier days. The last group
  // also appears under its own day in the list, but counts here because it was first read today.
  const bugunSayisi = (today?.basliklar.length ?? 0) + (today?.ozelgeler.length ?? 0) + late;
  const bugunTarandi = tarandiMi(tarama, bugun);
  // Before the first one that was read, nobody looked.
  const lastRead = gunler.findLastIndex(({ okundu }) => okundu);
  // Gaps are looked for between today and the oldest read day, leaving out both. If that day has
  // index 5, days 1 to 4 are tested. With -1 the range is empty, so a new store gives no warning
  // about days before its first scan.
  const unread = gunler.slice(1, Math.max(1, lastRead)).filter(({ okundu }) => !okundu);
  // The list of days ends at the oldest read day: index 5 gives six days. If none was read, today
  // is still shown, so the view has at least one day.
  return {
    ileti: ozetIletisi(tarama, bugunTarandi, { found: bugunSayisi, late, followed: followed.length }),
    uyarilar: [
      ...(tarama.durum === 'hata' && tarama.ileti ? [tarama.ileti] : []),
      ...(unread.length
        ? [
            `Okunmayan günler: ${unread.map(({ tarih }) => formatDateTR(tarih)).join(', ')}. O günlerin değişiklikleri bilinmiyor.`,
          ]
        : []),
    ],
    tarama: { ...tarama, bugunTarandi },
    bugunSayisi,
    izlenenSayisi: followed.length,
    ayar: okuAyar(db),
    gunler: gunler.slice(0, Math.max(1, lastRead + 1)),
    agAcik,
    hukukiNot: MEVZUAT_HUKUKI_NOT,
  };
}
