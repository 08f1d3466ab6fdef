/*
 * Presents one search of the local legislation store in two forms, a full report document and a
 * short executive summary. Both turn the report parameters into a search input with aramaGirdisiOf
 * and hand it to aramaYap, so hits, message and direct citation come from one result. The document
 * lays that result out in sections. The summary first judges whether the store is empty or stale,
 * and searches only if there are documents and a query.
 */
import type { MetinParcasi } from '#shared/mevzuat/metin/highlight.ts';
import { aramaGirdisiOf } from '#shared/mevzuat/metin/search-input.ts';
import { MEVZUAT_ARA_REPORT_CODE, MEVZUAT_ARA_ROUTE } from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, ExecutiveSummary, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import { formatDate } from '#shared/text/dates.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import type { Db } from '../../db/connection.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { mevzuatDepoOzeti } from '../../db/stores/mevzuat/depo/store-summary.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { depoHedefi } from '../pano/store-report.ts';
import {
  depoEskiMi,
  ekranParametreleri,
  KAYNAK,
  KONSOLIDE_NOTU,
  kapsamOf,
  sorumlulukNotu,
} from './report-parts.ts';
import { type AramaSonucu, aramaYap } from './search.ts';

/**
 * Joins the pieces with nothing between them and drops their highlight flags, so the spaces have
 * to be in the pieces: “gelir ” and “vergisi” give “gelir vergisi”.
 */
export const bosluklu = (parcalar: readonly MetinParcasi[]): string =>
  parcalar.map(({ metin }) => metin).join('');

/**
 * The heading sets the rows shown against all matches, for example “50 / 120” when the limit cut
 * the list. An ellipsis marks a context whose start or end was cut away, and a status other than
 * mulga is printed as in force.
 */
const sonucTablosu = ({ sonuclar, gosterilen, toplam }: AramaSonucu): ReportSection => ({
  type: 'table',
  heading: `Eşleşen maddeler (${formatInteger(gosterilen)} / ${formatInteger(toplam)})`,
  sheetName: 'Sonuçlar',
  source: 'Yerel mevzuat deposu; yalnız her belgenin güncel sürümü aranır.',
  columns: [
    { key: 'belge', label: 'Belge', weight: 3 },
    { key: 'tur', label: 'Tür', weight: 1.5 },
    { key: 'madde', label: 'Madde', weight: 1.5 },
    { key: 'yururluk', label: 'Yürürlük', weight: 1.2 },
    { key: 'baglam', label: 'Bağlam', weight: 6 },
  ],
  rows: sonuclar.map((hit) => ({
    belge: hit.numara ? `${hit.belgeAdi} (${hit.numara})` : hit.belgeAdi,
    tur: hit.turAdi,
    madde: hit.maddeEtiketi,
    yururluk: hit.yururluk === 'mulga' ? 'Mülga' : 'Yürürlükte',
    baglam: `${hit.basKesik ? '… ' : ''}${bosluklu(hit.parcalar)}${hit.sonKesik ? ' …' : ''}`,
  })),
});

/**
 * Sections without content are left out by spreading an empty array: the citation appears only if
 * its article was found, the table only if there are hits. The responsibility note closes the
 * sections in every case and carries the search's own warnings. An empty query or a missing access
 * date is shown as a missing value, not as blank text.
 */
export function aramaBelgesi(db: Db, params: ReportParams, now: Date): ReportDocument {
  const found = aramaYap(db, aramaGirdisiOf(params));
  const { sorgu, ileti, kaynak, atif, uyarilar } = found;
  return {
    code: MEVZUAT_ARA_REPORT_CODE,
    title: 'Mevzuat Arama Sonucu',
    scope: kapsamOf(now),
    sections: [
      {
        type: 'keyValue',
        heading: 'Arama',
        items: [
          { label: 'Aranan ifade', value: sorgu || { value: null, status: 'eksik' } },
          { label: 'Sonuç', value: ileti },
          { label: 'Kaynak', value: kaynak.kaynak },
          {
            label: 'Son güncelleme (depoya son erişim)',
            value: kaynak.sonGuncelleme ?? { value: null, status: 'eksik' },
            type: 'tarih',
          },
        ],
      },
      ...(atif?.madde
        ? [
            {
              type: 'keyValue' as const,
              heading: 'Doğrudan atıf',
              items: [
                { label: 'Belge', value: atif.belge?.ad ?? '' },
                { label: 'Madde', value: atif.madde.maddeEtiketi },
                { label: 'Metin', value: bosluklu(atif.madde.parcalar) },
              ],
            },
          ]
        : []),
      ...(found.sonuclar.length ? [sonucTablosu(found)] : []),
      sorumlulukNotu(uyarilar),
    ],
    footnotes: [KONSOLIDE_NOTU],
  };
}

const OPINIONS: readonly string[] = ['ozelge', 'genelge'];

/**
 * An empty store is rated high and rules out the staleness check; with documents present, an old
 * last access gives a medium item. Either one comes with a step that leads to the same target.
 * Without a recorded access there is no date to judge, so no staleness item is made.
 */
export function aramaOzeti(db: Db, params: ReportParams, now: Date): ExecutiveSummary {
  const { belgeSayisi, aramaSatiri, sonErisim } = mevzuatDepoOzeti(db);
  const girdi = aramaGirdisiOf(params);
  const items: AttentionItem[] = [];
  const steps: GuidanceStep[] = [];
  if (!belgeSayisi) {
    items.push(
      maddeOlustur('yuksek', 'Yerel mevzuat deposu boş; arama hiçbir sonuç veremez.', {
        ...depoHedefi(),
        zorunlu: true,
      }),
    );
    steps.push(
      adimOlustur(
        'Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesinden bir kanun indirin ya da eski panelin klasörünü içe aktarın.',
        depoHedefi(),
      ),
    );
  } else if (sonErisim && depoEskiMi(sonErisim, now)) {
    items.push(
      maddeOlustur(
        'orta',
        `Depodaki en son erişim ${formatDate(sonErisim)} tarihli; metinler güncel olmayabilir.`,
        { ...depoHedefi(), zorunlu: true },
      ),
    );
    steps.push(
      adimOlustur(
        'Önemli belgeleri Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesinden yeniden indirin; metin değişmişse yeni sürüm yazılır.',
        depoHedefi(),
      ),
    );
  }
  let yargiEk = belgeSayisi
    ? `Depoda ${formatInteger(belgeSayisi)} belge ve ${formatInteger(aramaSatiri)} aranabilir madde var.`
    : 'Depo boş olduğu için arama sonuç vermez.';
  // A blank query would only yield a prompt to type something, so the summary then keeps the
  // store's figures.
  if (belgeSayisi && girdi.sorgu.trim()) {
    const found = aramaYap(db, girdi);
    yargiEk = `“${found.sorgu}” araması: ${found.ileti}`;
    items.push(...sonucMaddeleri(found));
  }
  return buildExecutiveSummary({
    kod: MEVZUAT_ARA_REPORT_CODE,
    konu: 'Mevzuat araması',
    yargiEk,
    bulgular: items,
    yol: steps,
    dayanak: [`${KAYNAK} (güncel sürümler)`],
    kapsam: `Depo: ${formatInteger(belgeSayisi)} belge; son erişim: ${sonErisim ? formatDate(sonErisim) : 'yok'}.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
}

/** What the reader should know of the hits before relying on them. */
function sonucMaddeleri({ sorgu, atif, sonuclar, belgeler }: AramaSonucu): AttentionItem[] {
  // The link carries the trimmed query and whatever is passed in more, not the other filters of
  // this search.
  const search = (more = {}) => ({
    hedef: hedef(MEVZUAT_ARA_ROUTE, { parametreler: { q: sorgu, ...more } }),
  });
  // Counts the rows shown, not all matches: with 50 of 120 shown, a repealed article among the
  // other 70 is not included.
  const repealed = sonuclar.filter(({ yururluk }) => yururluk === 'mulga').length;
  const opinions = sonuclar.filter(({ belgeTuru }) => OPINIONS.includes(belgeTuru)).length;
  // A condition that fails leaves false in the list. The first one needs all three results to be
  // empty, because a cited article or a named document is also an answer. A cited article that is
  // missing has its own item, so a failed citation without hits or documents yields two.
  const items: (AttentionItem | false)[] = [
    !sonuclar.length &&
      !atif?.bulundu &&
      !belgeler.length &&
      maddeOlustur(
        'orta',
        'Aramayla eşleşen belge ya da madde yok; daha az sözcük deneyin veya filtreleri gevşetin.',
        search(),
      ),
    atif !== null && !atif.bulundu && maddeOlustur('yuksek', atif.ileti, { ...depoHedefi(), zorunlu: true }),
    repealed > 0 &&
      maddeOlustur(
        'orta',
        `Gösterilen sonuçların ${repealed} tanesi mülga (yürürlükten kaldırılmış) madde.`,
        search({ yururluk: 'yururlukte' }),
      ),
    opinions > 0 &&
      maddeOlustur(
        'orta',
        `Gösterilen sonuçların ${opinions} tanesi özelge ya da genelge; bunlar kanun maddesi değildir, kaynağını ve tarihini kontrol edin.`,
        search(),
      ),
  ];
  return items.filter((item) => item !== false);
}

export const aramaRaporu: ReportDefinition = {
  code: MEVZUAT_ARA_REPORT_CODE,
  moduleId: 'uyum',
  title: 'Mevzuat Arama Sonucu',
  description: 'Yerel mevzuat deposunda bir aramanın bulduğu maddeler, bağlamlarıyla.',
  permission: 'read',
  params: ekranParametreleri({
    q: 'Aranan ifade',
    tur: 'Belge türü',
    kurum: 'Kurum',
    bas: 'İlk tarih',
    bit: 'Son tarih',
    yururluk: 'Yürürlük',
    yontem: 'Arama yöntemi',
  }),
  build: (params, ctx) => aramaBelgesi(sharedDataOf(ctx.db), params, ctx.now),
};
