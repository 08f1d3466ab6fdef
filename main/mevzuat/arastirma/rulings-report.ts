/*
 * Presents the ruling archive in two forms: ozelgeRaporu builds a full document with two tables,
 * and ozelgeOzeti builds an executive summary with findings and next steps. Both read the same
 * parameters through suzgecOf and pass them to ozelgeleriSuz, so they agree on which rulings
 * match. The report then reads every matching row, while the summary needs only the totals and the
 * warnings.
 */
import { setImmediate } from 'node:timers/promises';
import { withPauses } from '#shared/data/steps.ts';
import { isValidIsoDate, localDateIso } from '#shared/dates/iso-date.ts';
import { ozelgeKunyesiniOku } from '#shared/mevzuat/kayit/ruling-head.ts';
import {
  MEVZUAT_OZELGE_REPORT_CODE,
  MEVZUAT_OZELGE_ROUTE,
  MEVZUAT_ROUTE,
  MEVZUAT_SEKMESI,
} from '#shared/mevzuat/yerler.ts';
import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { adimOlustur, hedef, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type { AttentionItem, GuidanceStep } from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { type ReportParams, textParam } from '#shared/rapor/params.ts';
import { MEVZUAT_HUKUKI_NOT } from '#shared/text/disclaimers.ts';
import { formatInteger } from '#shared/text/display.ts';
import { sharedDataOf } from '../../db/shared-data.ts';
import { countMevzuatOzelgeleri, type MevzuatOzelgesi } from '../../db/stores/mevzuat/depo/rulings.ts';
import { listOzelgeNotlari } from '../../db/stores/mevzuat/row-notes.ts';
import type { SummaryProvider } from '../../rapor/assessment/providers.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { satirNotuDto } from './notes.ts';
import { notMetni } from './research-report.ts';
import { type OzelgeSuzgecGirdisi, ozelgeleriSuz } from './rulings.ts';

const TITLE = 'Özelge Arşivi';
const KAYNAK = 'Yerel mevzuat deposu (GİB özelgeleri)';

/** The filters as the screen's address and the report name them. */
function suzgecOf(params: ReportParams): OzelgeSuzgecGirdisi {
  // A malformed date becomes null and so counts as no filter, instead of failing the report.
  const dateOf = (key: string) => {
    const date = textParam(params, key);
    return date && isValidIsoDate(date) ? date : null;
  };
  // One to six digits are accepted: "193" is kept, while "193/A" and "1234567" become null.
  // Without a law number, ozelgeleriSuz skips the article filter and adds a warning.
  const kanun = textParam(params, 'kanun');
  return {
    konu: textParam(params, 'q'),
    kanunNo: kanun && /^\d{1,6}$/.test(kanun) ? kanun : null,
    baslangic: dateOf('bas'),
    bitis: dateOf('bit'),
    madde: textParam(params, 'madde'),
  };
}

/**
 * The topic "kira" with law 193 gives "Süzgeç: kira · 193 sayılı Kanun". Parts that are null or
 * empty are left out before joining.
 */
const kapsamOf = ({ konu, kanunNo }: OzelgeSuzgecGirdisi): string => {
  const given = [konu, kanunNo && `${kanunNo} sayılı Kanun`].filter(Boolean);
  return given.length ? `Süzgeç: ${given.join(' · ')}` : 'Süzgeç yok';
};

/**
 * The number in the ruling's own head wins over the one stored with the document; null when
 * neither exists. Both tables use it, so a ruling has the same number in each.
 */
const noOf = ({ ustBilgi, numara }: MevzuatOzelgesi): string | null =>
  ozelgeKunyesiniOku(ustBilgi).ozelgeNo ?? numara;

async function build(
  params: ReportParams,
  ctx: Parameters<ReportDefinition['build']>[1],
): Promise<ReportDocument> {
  const db = sharedDataOf(ctx.db);
  const suzgec = suzgecOf(params);
  // An article filter reads many texts. setImmediate as the pause lets the process handle other
  // pending events between the steps.
  const { sayfa, uyarilar } = await withPauses(ozelgeleriSuz(db, suzgec), setImmediate);
  // A limit of -1 asks for all rows: a report has no pages.
  const found = sayfa(-1, 0);
  // The notes are read in one call for all rows and looked up by document below.
  const notes = listOzelgeNotlari(
    db,
    found.map(({ belgeId }) => belgeId),
  );
  // The warning section exists only when there are warnings. The two tables are built from the
  // same list, so their rows are in the same order: the first describes each ruling, the second
  // tells where its text came from and which hash it has.
  return {
    code: MEVZUAT_OZELGE_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Kapsam', value: kapsamOf(suzgec) },
      { label: 'Özelge', value: formatInteger(found.length) },
    ],
    sections: [
      ...(uyarilar.length ? [{ type: 'warning', level: 'bilgi', messages: uyarilar } as const] : []),
      {
        type: 'table',
        heading: 'Özelgeler',
        columns: [
          { key: 'tarih', label: 'Tarih', type: 'tarih' },
          { key: 'no', label: 'Özelge no', weight: 2 },
          { key: 'kanun', label: 'Kanun' },
          { key: 'konu', label: 'Konu', weight: 5 },
          { key: 'not', label: 'Not', weight: 3 },
        ],
        rows: found.map((ozelge) => {
          // A ruling without a note gets null in that column, not an empty text.
          const note = notes.get(ozelge.belgeId);
          return {
            tarih: ozelge.tarih,
            no: noOf(ozelge),
            kanun: ozelgeKunyesiniOku(ozelge.ustBilgi).kanunNo,
            konu: ozelge.ad,
            not: note ? notMetni(satirNotuDto(note)) : null,
          };
        }),
        landscape: true,
      },
      {
        type: 'table',
        heading: 'Künyeler',
        columns: [
          { key: 'no', label: 'Özelge no', weight: 2 },
          { key: 'adres', label: 'Resmî adres', weight: 4 },
          { key: 'erisim', label: 'Erişim', type: 'tarih' },
          { key: 'sha256', label: 'Metin özeti (SHA-256)', weight: 5 },
        ],
        rows: found.map((ozelge) => ({
          no: noOf(ozelge),
          adres: ozelge.resmiUrl,
          erisim: localDateIso(new Date(ozelge.erisimTarihi)),
          sha256: ozelge.sha256,
        })),
        landscape: true,
      },
    ],
    disclaimer: MEVZUAT_HUKUKI_NOT,
  };
}

/**
 * The parameter keys must stay the same as those that suzgecOf reads. A key renamed on one side
 * only would drop its filter without an error.
 */
export const ozelgeRaporu: ReportDefinition = {
  code: MEVZUAT_OZELGE_REPORT_CODE,
  moduleId: 'uyum',
  title: TITLE,
  description: 'Depodaki özelgelerin süzülmüş listesi: tarih, sayı, kanun, notlar ve resmî adresler.',
  permission: 'read',
  params: [
    { key: 'q', label: 'Konu', type: 'metin' },
    { key: 'kanun', label: 'Kanun numarası', type: 'metin' },
    { key: 'madde', label: 'Madde', type: 'metin', hint: 'Kanun numarasıyla birlikte: 40, geçici 17, 20/A.' },
    { key: 'bas', label: 'İlk özelge tarihi', type: 'tarih' },
    { key: 'bit', label: 'Son özelge tarihi', type: 'tarih' },
  ],
  build,
};

/**
 * The summary takes only the first warnings; the report lists them all.
 */
const SHOWN_WARNINGS = 2;

export const ozelgeOzeti: SummaryProvider = async ({ params, ctx }) => {
  const db = sharedDataOf(ctx.db);
  const suzgec = suzgecOf(params);
  const { toplam, uyarilar } = await withPauses(ozelgeleriSuz(db, suzgec), setImmediate);
  // Counted without filters, to tell an empty archive from filters that match nothing.
  const all = countMevzuatOzelgeleri(db);
  const store = { hedef: hedef(MEVZUAT_ROUTE, { parametreler: MEVZUAT_SEKMESI }) };
  const screen = { hedef: hedef(MEVZUAT_OZELGE_ROUTE) };
  const items: AttentionItem[] = [];
  const steps: GuidanceStep[] = [];
  // Must come before the test of toplam, which is 0 for an empty archive too. There the advice is
  // to download rulings, and loosening the filters would not help.
  if (!all) {
    items.push(
      maddeOlustur('yuksek', 'Yerel depoda hiç özelge yok; arşiv boş.', { ...store, zorunlu: true }),
    );
    steps.push(
      adimOlustur(
        'Ayarlar ve Hesabım ekranının Mevzuat deposu sekmesindeki “Özelge indir” ile ilgili kanunların özelgelerini GİB listesinden alın.',
        store,
      ),
    );
  } else if (!toplam) {
    items.push(maddeOlustur('orta', 'Süzgeçlere uyan özelge yok; süzgeçler dar olabilir.', screen));
    steps.push(adimOlustur('Konu, tarih ya da madde süzgecini gevşetin.', screen));
  }
  // Added after the finding on the archive's state, so that one stays at the top.
  items.push(...uyarilar.slice(0, SHOWN_WARNINGS).map((text) => maddeOlustur('orta', text, screen)));
  // The advice to open a ruling makes sense only when at least one matches.
  if (toplam)
    steps.push(
      adimOlustur(
        'Bir özelgeyi açıp metnini, künyesini ve madde atıflarını okuyun; gerekirse not alın.',
        screen,
      ),
    );
  // The verdict follows the whole archive, not the filtered count: with 300 stored and none
  // matching it still gives both numbers.
  return buildExecutiveSummary({
    kod: MEVZUAT_OZELGE_REPORT_CODE,
    konu: 'Özelge arşivi',
    yargiEk: all
      ? `Arşivde ${formatInteger(all)} özelge var; süzgece uyan ${formatInteger(toplam)} tanesi gösteriliyor.`
      : 'Arşivde henüz özelge yok.',
    bulgular: items,
    yol: steps,
    dayanak: [KAYNAK],
    kapsam: `${kapsamOf(suzgec)}.`,
    uyarilar: [MEVZUAT_HUKUKI_NOT],
  });
};
