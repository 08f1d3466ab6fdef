/*
 * Compares what a tax return declares with what the program's modules have calculated, and says
 * what still keeps each item from being ready. `summarize` folds a module's per-record parts into
 * one result; `evaluateYmmKalem` sets that result against the declared amount and the state of the
 * papers; `summarizeYmmFile` counts the verdicts for the whole file. Amounts are in minor units,
 * and null means unknown throughout, which is kept apart from a real zero at each step. The
 * functions are pure, so an evaluation is as fresh as the inputs it is given.
 */
import { sumMinor } from '../../money/minor.ts';
import { formatInteger, formatMoneyMinor } from '../../text/display.ts';
import type { YmmBinding, YmmModule } from './bindings.ts';
import type { YmmDocState } from './files.ts';

/**
 * `summarize` returns the last four; `modul_yok` is for lines that have no module and so never
 * pass through it.
 */
export const YMM_MODULE_STATES = ['modul_yok', 'kayit_yok', 'hesaplanamadi', 'kismi', 'hesaplandi'] as const;

export interface YmmModuleResult {
  module: YmmModule | null;
  status: (typeof YMM_MODULE_STATES)[number];
  /**
   * Null for `kayit_yok` and `hesaplanamadi`. With `kismi` it holds the sum of what is known,
   * which may be less than the whole.
   */
  amountMinor: number | null;
  recordCount: number;
  basis: string;
  note: string | null;
  /** A limit that depends on what the module doesn't know: less may be declared. */
  atMost?: boolean | undefined;
  /** Why a result that the module keeps no longer fits its records. */
  outdated?: string | null | undefined;
}

/** A module's result for one record; none where it couldn't be calculated. */
export interface YmmPart {
  minor: number | null;
  /** It leaves out what the module doesn't know yet. */
  partial?: boolean;
  /**
   * One such part makes the entire sum an upper limit, because a total that contains a ceiling is
   * itself only a ceiling.
   */
  atMost?: boolean;
  /** Why the amount may still change. */
  remark?: string | null;
  outdated?: string | null;
}

/** Adds up what is known; what isn't never counts as zero. */
export function summarize(parts: readonly YmmPart[], basis: string, module: YmmModule): YmmModuleResult {
  const recordCount = parts.length;
  if (!recordCount)
    return {
      module,
      status: 'kayit_yok',
      amountMinor: null,
      recordCount,
      basis: `${basis} Bu döneme ait kayıt bulunamadı.`,
      note: null,
    };
  // `??` drops null but keeps 0: parts of 0 and 30 give two known amounts and no unknown one,
  // whereas 40 and null give one of each.
  const known = parts.flatMap(({ minor }) => minor ?? []);
  const unknown = recordCount - known.length;
  const atMost = parts.some((part) => part.atMost);
  // The spread adds `atMost` only when it is true; otherwise the key is absent from the result.
  const counted = { module, recordCount, ...(atMost && { atMost }) };
  if (!known.length)
    return {
      ...counted,
      status: 'hesaplanamadi',
      amountMinor: null,
      basis: `${basis} ${formatInteger(recordCount)} kayıt.`,
      note: 'Kayıtlar var ama sonuç hesaplanamadı (eksik veri ya da parametre).',
    };
  const amountMinor = Number(sumMinor(known));
  // Several records often go stale for the same reason, so the set keeps each sentence once.
  // Joining an empty list gives an empty string, which `|| null` turns back into "not outdated".
  const outdated = [...new Set(parts.flatMap((part) => part.outdated ?? []))].join(' ') || null;
  if (unknown)
    return {
      ...counted,
      outdated,
      status: 'kismi',
      amountMinor,
      basis: `${basis} ${formatInteger(recordCount)} kayıt, bunlardan ${unknown} tanesi hesaplanamadı.`,
      note: 'Toplam yalnız hesaplanabilen kayıtları içerir; eksik kayıtlar sıfır sayılmadı.',
    };
  const partial = parts.some((part) => part.partial);
  // An outdated result is lowered to `kismi` even if each part has an amount. Its reason also
  // takes precedence in `note`, followed by the first remark on a partial part, then the general
  // text; a complete result shows the first remark of any part.
  return {
    ...counted,
    outdated,
    status: partial || outdated ? 'kismi' : 'hesaplandi',
    amountMinor,
    basis: `${basis} ${formatInteger(recordCount)} kayıt.`,
    note: outdated
      ? outdated
      : partial
        ? (parts.find((part) => part.partial && part.remark)?.remark ??
          'Modülün sonucu kısmi: bazı kalemleri henüz bilinmiyor. Eksikleri modülün ekranında tamamlayın.')
        : (parts.find(({ remark }) => remark)?.remark ?? null),
  };
}

/**
 * `eslesme_yok` is the odd one out: it says how the item is followed, not what it lacks, and may
 * go with `ready` true or false.
 */
export const YMM_VERDICTS = [
  'hazir',
  'belge_bekliyor',
  'tutar_farkli',
  'beyan_girilmedi',
  'modul_sonucu_yok',
  'eslesme_yok',
] as const;
export type YmmVerdict = (typeof YMM_VERDICTS)[number];
export const YMM_KALEM_VERDICT_LABELS: Readonly<Record<YmmVerdict, string>> = {
  hazir: 'Hazır',
  belge_bekliyor: 'Belge bekliyor',
  tutar_farkli: 'Tutar farklı',
  beyan_girilmedi: 'Beyan tutarı girilmedi',
  modul_sonucu_yok: 'Modül sonucu yok',
  eslesme_yok: 'Elle izlenir',
};

/**
 * Ask `ready`, not `verdict`, whether an item is done, since an item followed by hand never
 * reaches `hazir`.
 */
export interface YmmEvaluation {
  verdict: YmmVerdict;
  label: string;
  message: string;
  /** Declared less the module's amount. */
  differenceMinor: number | null;
  /** Nothing keeps the item from the adviser any more. */
  ready: boolean;
}

export interface YmmDeclared {
  /**
   * Null means that nothing has been entered yet; 0 is a declared amount and is compared like any
   * other.
   */
  declaredMinor: number | null;
  docState: YmmDocState;
  docRef: string | null;
  /** What the check of the return has for the line since the item was saved, if it had another amount before. */
  recheckedMinor?: number | null;
  /** The return was corrected after the item was saved. */
  isOfEarlierReturn?: boolean;
}

/**
 * Ready follows from the verdict here, so only `hazir` gives true. The branch for lines without a
 * module overrides it afterwards.
 */
const says = (
  verdict: YmmVerdict,
  message: string,
  differenceMinor: number | null = null,
): YmmEvaluation => ({
  verdict,
  label: YMM_KALEM_VERDICT_LABELS[verdict],
  message,
  differenceMinor,
  ready: verdict === 'hazir',
});

/** What the item lacks of its papers. */
function missingPaper({ docState, docRef }: YmmDeclared): string | null {
  if (docState !== 'var')
    return 'Dayanak belge henüz hazır değil; belgeleri tamamlayıp belge bilgisini yazın.';
  // A reference of spaces alone counts as missing: "  " trims to an empty string.
  return docRef?.trim() ? null : 'Belge var işaretli ama belge adı ya da numarası yazılmamış.';
}

/** The first thing that keeps an item from being ready. */
export function evaluateYmmKalem(
  { module, note }: Pick<YmmBinding, 'module' | 'note'>,
  {
    status,
    amountMinor,
    outdated,
    atMost,
  }: Pick<YmmModuleResult, 'status' | 'amountMinor' | 'outdated' | 'atMost'>,
  declared: YmmDeclared,
): YmmEvaluation {
  const { declaredMinor, recheckedMinor = null } = declared;
  // This check and the next come before the module is looked at, so they hold for lines kept by
  // hand as well. A saved 700 against a rechecked 650 gives a difference of 50, measured from the
  // return and not from the module.
  if (declaredMinor !== null && recheckedMinor !== null && recheckedMinor !== declaredMinor)
    return says(
      'tutar_farkli',
      `Bu kalemde ${formatMoneyMinor(declaredMinor)} yazıyor; beyannamenin 49 No'lu Tebliğ kontrolü sonradan değişti, orada ${formatMoneyMinor(recheckedMinor)} var. Beyannamedeki tutarı yazıp kalemi yeniden kaydedin.`,
      declaredMinor - recheckedMinor,
    );
  // An amount taken from the return before its correction is treated as not entered, even if it
  // happens to equal the module's result.
  if (declaredMinor !== null && declared.isOfEarlierReturn)
    return says(
      'beyan_girilmedi',
      `Bu kalemdeki ${formatMoneyMinor(declaredMinor)} düzeltmeden önceki beyannamenindir. Düzeltme beyannamesindeki tutarı yazıp kalemi yeniden kaydedin.`,
    );
  // Worked out early because both branches below need it, but for a line with a module it is
  // reported only once the amounts agree.
  const paper = missingPaper(declared);
  if (!module) {
    const ready = declaredMinor !== null && !paper;
    const message = ready
      ? 'Beyanname tutarı ve dayanak belge kayıtlı; programda karşılaştırılacak sonuç yok. YMM kendi incelemesini yapar.'
      : (note ?? 'Programda bu kalem için hesap modülü yok; tutarı ve belgeyi elle kaydedin.');
    return { ...says('eslesme_yok', message), ready };
  }
  if (declaredMinor === null)
    return says('beyan_girilmedi', 'Beyannamedeki tutarı yazın; karşılaştırma ondan sonra yapılır.');
  // Has to precede the null check: `summarize` gives a null amount here too, and the user should
  // read that there are no records, not that a calculation failed.
  if (status === 'kayit_yok')
    return says(
      'modul_sonucu_yok',
      'İlgili modülde bu döneme ait kayıt bulunamadı; karşılaştırılacak sonuç yok ve sıfır sayılmadı.',
    );
  if (amountMinor === null)
    return says(
      'modul_sonucu_yok',
      'Modül sonucu hesaplanamadı (eksik veri ya da parametre); karşılaştırma yapılamadı.',
    );
  const limit = atMost ? ` Kazanç yeterliyse indirim en çok ${formatMoneyMinor(amountMinor)} olabilir.` : '';
  // With a ceiling of 800, a declared 700 passes and 801 fails with a difference of 1. Without a
  // ceiling, any difference in either direction fails.
  if (atMost ? declaredMinor > amountMinor : declaredMinor !== amountMinor)
    return says(
      'tutar_farkli',
      outdated ??
        `Beyanname tutarı modülün kayıtlı sonucundan farklı; farkın nedenini belgeyle açıklayın ya da kaydı düzeltin.${limit}`,
      declaredMinor - amountMinor,
    );
  // Agreement with a stale result proves nothing, so a matching amount still doesn't make the item
  // ready. When the amounts differ, the same reason has already been given as the message above.
  if (outdated) return says('modul_sonucu_yok', outdated);
  if (paper) return says('belge_bekliyor', `${paper}${limit}`);
  // Comes last, so the user hears of a missing paper first. A partial result whose amount matches
  // shares the verdict `belge_bekliyor`, but its message names the incomplete data.
  if (status === 'kismi')
    return says(
      'belge_bekliyor',
      'Modül sonucu kısmi (bazı veriler eksik); eksikler giderilmeden hazır sayılmaz.',
    );
  return says(
    'hazir',
    `Modül sonucu ve beyanname tutarı uyumlu, dayanak belge kayıtlı. YMM kendi incelemesini yapar.${limit}`,
  );
}

export interface YmmFileSummary {
  total: number;
  ready: number;
  open: number;
  headline: string;
  attention: string[];
  next: string[];
}

function headlineOf(total: number, ready: number): string {
  // Must come before the comparison below: with no items, 0 of 0 would otherwise read as a file
  // that is entirely ready.
  if (!total) return 'Bu YMM dosyasında henüz kalem yok. Tebliğ kalemlerinden eşleştireceklerinizi ekleyin.';
  if (ready === total)
    return `Eşleştirilen ${total} kalemin hepsi hazır görünüyor; YMM incelemesi için dosyayı dondurabilirsiniz.`;
  return `${total} kalemden ${ready} tanesi hazır, ${total - ready} tanesi açık.`;
}

export function summarizeYmmFile(
  items: readonly { title: string; evaluation: YmmEvaluation }[],
): YmmFileSummary {
  // Filters on `ready`, so an item followed by hand with its amount and paper recorded isn't
  // listed as open. With five items and two waiting, `ready` is 3 and `open` is 2.
  const waiting = items.filter(({ evaluation }) => !evaluation.ready);
  const [total, open] = [items.length, waiting.length];
  return {
    total,
    ready: total - open,
    open,
    headline: headlineOf(total, total - open),
    attention: waiting.map(({ title, evaluation }) => `${title}: ${evaluation.label}. ${evaluation.message}`),
    next: open ? ['Açık kalemlerin beyanname tutarını, belgesini ve modül sonucunu tamamlayın.'] : [],
  };
}
