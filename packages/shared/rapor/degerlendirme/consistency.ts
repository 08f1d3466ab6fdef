import {
  BANK_COVENANTS_REPORT_CODE,
  BANK_FILE_REPORT_CODE,
  BANKA_RATING_REPORT_CODE,
  DONEM_KARSILASTIRMA_REPORT_CODE,
  ENFLASYON_ETKI_REPORT_CODE,
  FINANCIAL_STATEMENTS_REPORT_CODE,
  GENEL_DEGERLENDIRME_REPORT_CODE,
  GENEL_OZET_REPORT_CODE,
  HESAP_RISK_REPORT_CODE,
  KAPANIS_KONTROL_REPORT_CODE,
  KONSOLIDASYON_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  RISK_KURALLARI_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
  SEKTOR_KIYAS_REPORT_CODE,
  STRES_TESTLERI_REPORT_CODE,
  TAX_RISK_REPORT_CODE,
  TREND_KPI_REPORT_CODE,
  UYUM_REPORT_CODE,
  UYUM_TESTLER_REPORT_CODE,
} from '../codes.ts';
import { ASSESSMENT_LIMITS, type AttentionItem, type ExecutiveSummary, MALI_MUSAVIR } from './summary.ts';

/** Reports that judge an analysis run: no verdict of theirs is better than the run's basic checks. */
export const KAPI_KODLARI: ReadonlySet<string> = new Set([
  HESAP_RISK_REPORT_CODE,
  STRES_TESTLERI_REPORT_CODE,
  RISK_KURALLARI_REPORT_CODE,
  FINANCIAL_STATEMENTS_REPORT_CODE,
  ORANLAR_REPORT_CODE,
  SAGLIK_SKORU_REPORT_CODE,
  GENEL_OZET_REPORT_CODE,
  GENEL_DEGERLENDIRME_REPORT_CODE,
  SEKTOR_KIYAS_REPORT_CODE,
  KAPANIS_KONTROL_REPORT_CODE,
  UYUM_TESTLER_REPORT_CODE,
  ENFLASYON_ETKI_REPORT_CODE,
  DONEM_KARSILASTIRMA_REPORT_CODE,
  KONSOLIDASYON_REPORT_CODE,
  TREND_KPI_REPORT_CODE,
  TAX_RISK_REPORT_CODE,
  UYUM_REPORT_CODE,
  BANK_COVENANTS_REPORT_CODE,
  BANKA_RATING_REPORT_CODE,
  BANK_FILE_REPORT_CODE,
]);

/** Reports that print the statements themselves: failed checks stand at their very top. */
export const FINANSAL_TABLO_KODLARI: ReadonlySet<string> = new Set([FINANCIAL_STATEMENTS_REPORT_CODE]);

/** The title of the statements report's own warning, and the reference of its own attention item. */
export const BILANCO_DENKLIK_UYARI_BASLIGI = 'Bilanço denkliği sağlanmıyor';

/** Begins the reference of an item that tells of a failed check. */
export const KONTROL_ISARETI = 'temel-tutarlilik:';

const BALANCE_CHECK = 'BILANCO_DENKLIGI';
const INCONSISTENCY = 'Temel tutarsızlık';
const WHERE_TO_LOOK = 'Bakılacak yer';
const STATEMENTS_ROUTE = '/analiz/mali-tablolar';

interface BasicCheck {
  /** What stands before a parenthesis is its short title. */
  baslik: string;
  yer: string;
  rota: string;
}

/** The data-quality checks without which no figure of a run can be trusted, the gravest first. */
export const TEMEL_TUTARLILIK_KONTROLLERI: ReadonlyMap<string, BasicCheck> = new Map([
  [
    BALANCE_CHECK,
    {
      baslik: 'Bilanço denk değil (aktif ile pasif eşit olmalıdır)',
      yer: 'bilançonun aktif ve pasif toplamları ile kaynak mizan',
      rota: STATEMENTS_ROUTE,
    },
  ],
  [
    'MIZAN_DENKLIGI',
    {
      baslik: 'Mizan bakiyeleri denk değil (borç ile alacak eşit olmalıdır)',
      yer: 'kaynak mizanın borç ve alacak bakiyeleri',
      rota: STATEMENTS_ROUTE,
    },
  ],
  [
    'GT_BILANCO_UYUMU',
    {
      baslik: 'Gelir tablosu bilançoyla uyuşmuyor (dönem sonucu ikisinde aynı olmalıdır)',
      yer: 'gelir tablosunun dönem net sonucu ile bilançodaki 590 ve 591 hesapları',
      rota: STATEMENTS_ROUTE,
    },
  ],
]);

const shortTitle = ({ baslik }: BasicCheck): string => baslik.split(' (')[0] ?? baslik;

interface CheckedRun {
  runId: string;
  checks: readonly { checkCode: string; passed: boolean; message: string }[];
  /** Named in a report on several companies. */
  company?: { id: string; name: string };
}

/** What a check asks whoever starts the analysis is settled once a report tells of it. */
const withoutQuestion = (message: string): string =>
  message.replace(/^\[[^\]]*\] /, '').replace(/ [^.;]*; onaylarsanız analiz [^.]*\./, '');

/** One critical item for each basic check that the run failed. */
export function consistencyItems({ runId, checks, company }: CheckedRun): AttentionItem[] {
  return [...TEMEL_TUTARLILIK_KONTROLLERI].flatMap(([code, check]): AttentionItem[] => {
    const failed = checks.findLast(({ checkCode, passed }) => checkCode === code && !passed);
    if (!failed) return [];
    const message = withoutQuestion(failed.message);
    const title = message.startsWith(shortTitle(check)) ? '' : `${check.baslik}. `;
    const place = message.includes(WHERE_TO_LOOK) ? '' : ` ${WHERE_TO_LOOK}: ${check.yer}.`;
    return [
      {
        oncelik: 'kritik',
        metin: `${INCONSISTENCY}: ${company ? `${company.name}: ` : ''}${title}${message}${place}`,
        hedef: {
          rota: check.rota,
          parametreler: { calistirma: runId },
          referans: `${KONTROL_ISARETI}${code}${company ? `@${company.id}` : ''}`,
        },
        sorumlu: MALI_MUSAVIR,
        zorunlu: true,
      },
    ];
  });
}

/** The check's code, among several companies with "@" and the company's id; none for any other item. */
const checkKey = ({ hedef }: Pick<AttentionItem, 'hedef'>): string | null =>
  hedef?.referans?.startsWith(KONTROL_ISARETI) ? hedef.referans.slice(KONTROL_ISARETI.length) : null;

function checkTitle(item: Pick<AttentionItem, 'hedef'>): string {
  const check = TEMEL_TUTARLILIK_KONTROLLERI.get(checkKey(item)?.split('@')[0] ?? '');
  return check ? shortTitle(check) : INCONSISTENCY;
}

/** The place that an item names, for a reader: a check's mark means nothing to him. */
export const readableReference = (item: Pick<AttentionItem, 'hedef'>): string | undefined =>
  checkKey(item) === null ? item.hedef?.referans : checkTitle(item);

/** The one company's balance sheet doesn't balance, and one of the items says so. */
export const tellsOfImbalance = (items: readonly AttentionItem[]): boolean =>
  items.some((item) => checkKey(item) === BALANCE_CHECK);

/** Puts the failed checks in front of a summary and makes it critical. */
export function temelTutarlilikUygula(
  summary: ExecutiveSummary,
  gateItems: readonly AttentionItem[],
  { bilancoUyarisiniDus = false } = {},
): ExecutiveSummary {
  const known = new Set(summary.dikkat.map(checkKey));
  const fresh = gateItems.filter((item) => checkKey(item) === null || !known.has(checkKey(item)));
  if (!fresh.length) return summary;
  const remaining =
    bilancoUyarisiniDus && tellsOfImbalance(fresh)
      ? summary.dikkat.filter(({ hedef }) => hedef?.referans !== BILANCO_DENKLIK_UYARI_BASLIGI)
      : summary.dikkat;
  const toplamDikkat = summary.toplamDikkat + fresh.length - (summary.dikkat.length - remaining.length);
  const sayim = `${toplamDikkat} dikkat maddesi var.`;
  const yargi = summary.sayim ? summary.yargi.replace(summary.sayim, sayim) : summary.yargi;
  return {
    ...summary,
    duzey: 'kritik',
    yargi: `Temel tutarlılık kontrolü geçmedi: ${fresh.map(checkTitle).join('; ')}. ${yargi}`,
    sayim,
    dikkat: [...fresh, ...remaining].slice(0, Math.max(ASSESSMENT_LIMITS.value.attentionMax, fresh.length)),
    toplamDikkat,
  };
}
