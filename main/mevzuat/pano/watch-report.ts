/*
 * Reports on the followed laws and articles, as an executive summary and as a full document. Both
 * are built from the same watch list call, so their totals come from one source. The summary adds
 * the sentence about today's cards and turns open impacts, gazette cards and missing texts into
 * findings with a next step each. The document lists the rows themselves and is what the report
 * definition returns.
 */
import type { IzlemeSatiri } from '#shared/contracts/mevzuat/izleme.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import {
  MEVZUAT_ESLEME_ROUTE,
  MEVZUAT_IZLEME_REPORT_CODE,
  MEVZUAT_IZLEME_ROUTE,
} from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, listeMetni, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, ExecutiveSummary, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { izlemeListesiKur } from '../izleme/watch-list.ts';
import { depoHedefi } from './store-report.ts';
import { bugunCumlesi, bugunOzeti } from './today.ts';

/**
 * Limit handed to listeMetni, so that a finding names a few rows and not the whole list. The
 * number in front of the names is still the full one.
 */
const NAMED = 3;
const namesOf = (rows: readonly IzlemeSatiri[]): string =>
  listeMetni(
    rows.map(({ ad }) => ad),
    NAMED,
  );

/**
 * Findings are added by weight: open impacts first as required, then cards without an open impact,
 * then texts that the store lacks. Each group that has members adds one finding and one step, so
 * items and steps stay in the same order.
 */
export function izlemeOzeti(db: Db, now: Date): ExecutiveSummary {
  const { satirlar, sayilar } = izlemeListesiKur(db, false);
  const starred = satirlar.filter(({ yildizli }) => yildizli);
  const affected = starred.filter(({ acikEtki }) => acikEtki > 0);
  // Excludes rows with an open impact, so no row is named in two findings. A row with 2 open
  // impacts and 1 card appears only under impacts; one with 0 and 1 appears here.
  const onlyCards = starred.filter(({ acikEtki, kartSayisi }) => !acikEtki && kartSayisi > 0);
  // Counts documents, not rows: two followed articles of the same law share kind and number, so a
  // missing text counts once. Unlike the groups above, this looks at rows without a star too.
  const missing = new Set(
    satirlar.flatMap(({ depoda, belgeTur, belgeNo }) => (depoda ? [] : `${belgeTur}:${belgeNo}`)),
  ).size;
  const items: AttentionItem[] = [];
  const steps: GuidanceStep[] = [];
  if (affected.length) {
    // One target serves both the finding and the step, so the two lead to the same screen.
    const target = { hedef: hedef(MEVZUAT_ESLEME_ROUTE, { referans: 'Eşleme ve Etki' }) };
    items.push(
      maddeOlustur(
        'yuksek',
        `${affected.length} izlenen kanun / madde için açık etki var: ${namesOf(affected)}.`,
        { ...target, zorunlu: true },
      ),
    );
    steps.push(adimOlustur('Eşleme ve Etki ekranında bekleyen etkileri sırayla doğrulayın.', target));
  }
  if (onlyCards.length) {
    items.push(
      maddeOlustur(
        'orta',
        `${onlyCards.length} izlenen kanun / madde Gazete Analizi’nde değişiklik kartı almış: ${namesOf(onlyCards)}.`,
        { hedef: hedef(MEVZUAT_IZLEME_ROUTE, { referans: 'İzleme Listesi' }) },
      ),
    );
    steps.push(adimOlustur('Gazete Analizi’nde ilgili kartları okuyup durumlarını güncelleyin.'));
  }
  // Without the stored text there is no earlier wording to show next to a change, which is why a
  // followed law that is missing becomes a finding.
  if (missing) {
    items.push(
      maddeOlustur(
        'orta',
        `${missing} izlenen kanunun metni yerel depoda yok; önceki hâli gösterilemez.`,
        depoHedefi(),
      ),
    );
    steps.push(
      adimOlustur('Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesinden ilgili kanunları indirin.'),
    );
  }
  // The sentence about today is computed for the same moment that the caller gave, while the
  // counts describe the whole list. An empty list is passed on as its own state, since having no
  // findings there doesn't mean that followed laws are unchanged.
  return buildExecutiveSummary({
    kod: MEVZUAT_IZLEME_REPORT_CODE,
    konu: 'Mevzuat izleme listesi',
    yargiEk: `${bugunCumlesi(bugunOzeti(db, now))} İzleme listesinde ${formatInteger(sayilar.toplam)} satır var; ${sayilar.yildizli} tanesi dikkat istiyor.`,
    bos: !satirlar.length,
    bulgular: items,
    yol: steps,
    dayanak: ['Yerel eşleme tablosu', 'İzleme seçimleriniz', 'Gazete Analizi kartları'],
    kapsam: `${formatInteger(sayilar.otomatik)} satır eşlemeden, ${formatInteger(sayilar.kullanici)} satır sizin seçiminizden.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
}

/**
 * Labels where a row comes from: the program's mapping, the user's choice or both.
 */
const KAYNAKLAR: Readonly<Record<IzlemeSatiri['kaynak'], string>> = {
  parametre: 'Eşlemeden',
  kullanici: 'Sizin seçiminiz',
  ikisi: 'Her ikisi',
};

/**
 * The row can carry fewer names than it has targets, so the rest is given as a number. With 3
 * names and hedefSayisi 7 the text ends in "ve 4 diğeri"; with equal counts nothing is added.
 */
function hedefMetni({ hedefler, hedefSayisi }: IzlemeSatiri): string {
  if (!hedefler.length) return '—';
  const more = hedefSayisi - hedefler.length;
  return hedefler.join(', ') + (more > 0 ? ` ve ${more} diğeri` : '');
}

/**
 * The summary section is there even for an empty list, with its counts, while the table is left
 * out instead of being shown without rows. The star column must keep the meaning that the footnote
 * gives it.
 */
export function izlemeBelgesi(db: Db, now: Date): ReportDocument {
  const { satirlar, sayilar } = izlemeListesiKur(db, false);
  // The literal type is kept with "as const", because a plain string wouldn't fit the kinds of
  // value that a report item allows.
  const count = (label: string, value: number) => ({ label, value, type: 'tamsayi' as const });
  return {
    code: MEVZUAT_IZLEME_REPORT_CODE,
    title: 'Mevzuat İzleme Listesi',
    scope: [
      { label: 'Kaynak', value: 'Yerel eşleme ve izleme kayıtları' },
      { label: 'Tarih', value: formatDateTR(localDateIso(now)) },
    ],
    sections: [
      {
        type: 'keyValue',
        heading: 'Özet',
        items: [
          count('İzlenen kanun / madde', sayilar.toplam),
          count('Programın eşlemesinden gelen', sayilar.otomatik),
          count('Sizin seçtiğiniz', sayilar.kullanici),
          count('Dikkat isteyen (★)', sayilar.yildizli),
        ],
      },
      ...(satirlar.length
        ? [
            {
              type: 'table' as const,
              heading: 'İzleme listesi',
              sheetName: 'İzleme',
              columns: [
                { key: 'yildiz', label: 'Dikkat', weight: 1 },
                { key: 'ad', label: 'Kanun / madde', weight: 4 },
                { key: 'kaynak', label: 'Kaynak', weight: 2 },
                { key: 'etki', label: 'Açık etki', weight: 1, type: 'tamsayi' as const },
                { key: 'kart', label: 'Kart', weight: 1, type: 'tamsayi' as const },
                { key: 'hedef', label: 'Bağlı olduğu', weight: 4 },
              ],
              rows: satirlar.map((row) => ({
                yildiz: row.yildizli ? '★' : '',
                ad: row.ad,
                kaynak: KAYNAKLAR[row.kaynak],
                etki: row.acikEtki,
                kart: row.kartSayisi,
                hedef: hedefMetni(row),
              })),
            },
          ]
        : []),
      { type: 'warning', level: 'bilgi', title: 'Kaynak sorumluluğu', messages: [MEVZUAT_HUKUKI_NOT] },
    ],
    footnotes: ['★ işareti açık etkisi ya da Gazete Analizi’nde kartı olan satırı gösterir.'],
  };
}

export const izlemeRaporu: ReportDefinition = {
  code: MEVZUAT_IZLEME_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat İzleme Listesi',
  description:
    'İzlenen kanun ve maddeler; açık etkileri, değişiklik kartları ve programda bağlı oldukları yerler.',
  permission: 'read',
  build: (_params, ctx) => izlemeBelgesi(sharedDataOf(ctx.db), ctx.now),
};
