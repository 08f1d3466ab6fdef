// Comparisons are kept, and computed anew when one of their books changes.
import { setImmediate } from 'node:timers/promises';
import type { FindingItem } from '#engine/bulgu/item.ts';
import { beyanMuavinKarsilastir, untoldLines } from '#engine/karsilastirma/beyan-muavin.ts';
import { eksikSonuc, farkliMi, farksizMi } from '#engine/karsilastirma/compare.ts';
import { efaturaMuavinKarsilastir } from '#engine/karsilastirma/efatura-muavin.ts';
import { ekstre102Karsilastir } from '#engine/karsilastirma/ekstre-102.ts';
import { genelBulgular, mizanYevmiyeMotorBulgusu } from '#engine/karsilastirma/findings.ts';
import type { TurSonucu } from '#engine/karsilastirma/kind.ts';
import { maliTabloMizanKarsilastir } from '#engine/karsilastirma/mali-tablo-mizan.ts';
import { mizanYevmiyeKarsilastir } from '#engine/karsilastirma/mizan-yevmiye.ts';
import { tekTarafliDefterNedeni } from '#shared/analiz/no-run-reason.ts';
import { atOnce, type Steps, withPauses } from '#shared/data/steps.ts';
import { kullaniciIletisi } from '#shared/errors/user-message.ts';
import { KARSILASTIRMA_TUR_BILGISI, type KarsilastirmaTuru } from '#shared/karsilastirma/kinds.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { isBalanceSheetBook } from '#shared/sirket/companies/book-types.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToCappedDto } from '#shared/wire/figure-dto.ts';
import { mutabakatBulgulari, mutabakatScope, mutabakatScopeKey } from '../beyanname/mutabakat/findings.ts';
import { outdatedMatch } from '../beyanname/mutabakat/settled.ts';
import { bulgulariAdimAdimYaz, bulgulariYazGuvenli, type FindingsRequest } from '../bulgu/write.ts';
import { journalFiguresAside } from '../db/check/sum-journal.ts';
import type { DatabaseHandle } from '../db/connection.ts';
import type { RepoContext } from '../db/history/save.ts';
import { savepointIcinde } from '../db/history/savepoint.ts';
import { bookTypeOfPeriod } from '../db/stores/analiz/book-types.ts';
import { getActiveJournalImport } from '../db/stores/belge/journal-imports.ts';
import { listReconciliationMatches } from '../db/stores/beyanname/reconciliation-matches.ts';
import { openScopeKeys } from '../db/stores/bulgu/write-findings.ts';
import { saveComparisonResult } from '../db/stores/karsilastirma/comparison-results.ts';
import type { FiscalPeriodRow } from '../db/stores/sirket/periods.ts';
import type { ChangeContext } from '../runtime/data-changed.ts';
import type { Logger } from '../runtime/log/logger.ts';
import { digestOf } from '../security/digest.ts';
import { type Books, maliTabloVeri, mizanYevmiyeVeri } from './books.ts';
import { beyanMuavinVeri, efaturaVeri, ekstre102Veri } from './ledger-books.ts';
import { misbookedVouchers } from './misbooked-vouchers.ts';
import { taxedVouchers } from './taxed-vouchers.ts';
import { voucherReader } from './voucher-reader.ts';

export type RefreshContext = ChangeContext & { repo: RepoContext; logger: Pick<Logger, 'error'> };

/**
 * Company, period and run are left out here and added only when the findings are written, as the
 * run may be known only by the caller.
 */
type Findings = Omit<FindingsRequest, 'companyId' | 'periodId' | 'runId'>[];

export interface Computed {
  sonuc: TurSonucu;
  /**
   * Set where the comparison itself rests on a run; it then goes before the run that the caller
   * names.
   */
  runId?: string | null;
  bulgular: Findings;
}

/**
 * Used both to write findings and to look up the open ones. If the two differed, findings would no
 * longer be found to be ended.
 */
const sourceType = 'karsilastirma';

/**
 * Computed anew with every change of a book, the findings need no record to end with. A scope that can't be compared isn't
 * written.
 */
const always = { restsOn: [], unjudged: [] } as const;

const openScopes = ({ db, period }: Books, prefix: string, untold?: readonly string[]) =>
  openScopeKeys(db, { companyId: period.companyId, periodId: period.id, sourceType }, prefix, untold);

/**
 * Writing an empty list under an open key is how a finding is ended here.
 */
const resolved = (scopeKey: string) => ({ ...always, sourceType, scopeKey, items: [] }) as const;

/**
 * Each group is a scope of its own. It keeps its finding as long as a line that the finding names can't be compared; one that is
 * gone loses it, and so do all once a whole book is gone. `untold` are lines that a book no longer tells.
 */
function genelYaz(
  books: Books,
  sonuc: TurSonucu,
  defterYok: boolean,
  keeps?: Parameters<typeof genelBulgular>[1],
  untold: readonly string[] = [],
): Findings {
  // A book that is there but can't be compared proves nothing, so nothing is written and earlier
  // findings stay. When the book is gone, the code goes on without rows and ends what is open.
  if (sonuc.durum === 'eksik' && !defterYok) return [];
  const differing = new Map<string, FindingItem>(
    genelBulgular(sonuc, keeps).map(({ grup, item }) => [`${sonuc.tur}:${grup}`, item]),
  );
  const rows = sonuc.durum === 'eksik' ? [] : sonuc.tumSatirlar;
  // A row that neither differs nor agrees couldn't be compared. Its label is handed on so that a
  // finding that names it isn't taken for settled.
  const uncompared = rows.flatMap((row) => (farkliMi(row) || farksizMi(row) ? [] : row.etiket));
  // Keys that still differ are left out of the resolved ones. These are written afterwards, and an
  // empty list under the same key would wipe the finding just written.
  return [
    ...[...differing].map(
      ([scopeKey, item]) => ({ ...always, sourceType, scopeKey, items: [item] }) as const,
    ),
    ...openScopes(books, `${sonuc.tur}:`, [...untold, ...uncompared])
      .filter((key) => !differing.has(key))
      .map(resolved),
  ];
}

/** Only reads. Single-entry books have nothing that could be loaded for it. */
function* turHesapla(books: Books, tur: KarsilastirmaTuru): Steps<Computed> {
  const computed = yield* comparisonOf(books, tur);
  if (computed.sonuc.durum !== 'eksik') return computed;
  const { companyId, id } = books.period;
  const bookType = bookTypeOfPeriod(books.db, companyId, id);
  // Only the result is replaced below, so that it gives the book type as the reason; the findings
  // are kept as they were computed.
  if (isBalanceSheetBook(bookType)) return computed;
  const { solEtiket, sagEtiket } = computed.sonuc;
  return { ...computed, sonuc: eksikSonuc(tur, solEtiket, sagEtiket, tekTarafliDefterNedeni(bookType)) };
}

function* comparisonOf(books: Books, tur: KarsilastirmaTuru): Steps<Computed> {
  // For the kinds whose findings are only those of their groups; `defterYok` tells genelYaz
  // whether a missing comparison ends them or leaves them alone.
  const general = (sonuc: TurSonucu, defterYok: boolean) => ({
    sonuc,
    bulgular: genelYaz(books, sonuc, defterYok),
  });
  switch (tur) {
    case 'mizan_yevmiye': {
      const { girdi, butunluk } = yield* mizanYevmiyeVeri(books);
      // A place to pause between reading the books and comparing them, for callers that run the
      // steps with pauses.
      yield;
      const sonuc = mizanYevmiyeKarsilastir(girdi);
      const { durum, items } = mizanYevmiyeMotorBulgusu(sonuc, butunluk);
      // With both books present but not comparable, no request is made and the earlier finding
      // stands. If one book is missing, the request is still made. It goes under a source type of
      // its own and has no scope key.
      return {
        sonuc,
        bulgular:
          durum === 'karsilastirilamadi' && girdi.mizan && girdi.yevmiye
            ? []
            : [{ ...always, sourceType: 'mizan_yevmiye', items }],
      };
    }
    case 'beyan_muavin': {
      const girdi = yield* beyanMuavinVeri(books);
      const sonuc = beyanMuavinKarsilastir(girdi);
      const reader = yield* voucherReader(books);
      // Both functions share one reader, and their results are merged by key: a kind that both
      // named would keep only the list of misbookedVouchers. Without a reader no scope of vouchers
      // is written, so what they reported before is left untouched.
      const vouchers = reader && {
        ...(yield* taxedVouchers(books, reader)),
        ...(yield* misbookedVouchers(books, reader)),
      };
      // A kind without items is written too, which ends what it reported earlier.
      const ofVouchers = Object.entries(vouchers ?? {}).map(
        ([kind, items]) => ({ ...always, sourceType, scopeKey: `vergi_kaydi:${kind}`, items }) as const,
      );
      return {
        sonuc,
        bulgular: [...genelYaz(books, sonuc, !girdi.muavin, undefined, untoldLines(girdi)), ...ofVouchers],
      };
    }
    case 'ekstre_102': {
      const girdi = yield* ekstre102Veri(books);
      // Either lack counts as a book that is gone: no accounts to compare, or no ledger to compare
      // them with.
      return general(ekstre102Karsilastir(girdi), !girdi.hesaplar.length || !girdi.muavinEtiketi);
    }
    case 'mali_tablo_mizan': {
      const { girdi, runId } = yield* maliTabloVeri(books);
      yield;
      // The run comes from the books that were read and travels with the result, so that store
      // files both the comparison and its findings under it.
      return { ...general(maliTabloMizanKarsilastir(girdi), 'yokNedeni' in girdi), runId };
    }
    case 'efatura_muavin': {
      const girdi = yield* efaturaVeri(books);
      const sonuc = efaturaMuavinKarsilastir(girdi);
      // What a user saved last of a list has written its own findings, which hold as long as its books do.
      const matches = listReconciliationMatches(books.db, {
        companyId: books.period.companyId,
        statuses: ['aktif'],
      });
      const replacedIds = new Set(girdi.replaced.map(({ dosya }) => dosya.id));
      const saved = new Set<string>();
      // Takes the first match of each file and account prefix as the newest, so it relies on the
      // order in which the matches are listed. If a group holds a later and an earlier match, only
      // the later is checked; when that is outdated the earlier isn't tried, and the key is left
      // to the computed findings.
      for (const [key, [newest]] of Map.groupBy(matches, ({ fileId, accountPrefix }) =>
        mutabakatScope(fileId, accountPrefix),
      ))
        if (newest && !replacedIds.has(newest.fileId) && !(yield* outdatedMatch(books.db, newest)))
          saved.add(key);
      // With an empty account prefix the scope is the common beginning of all keys of a file, so
      // this matches a replaced list under whichever account it was compared.
      const isOfReplaced = (key: string) =>
        [...replacedIds].some((id) => key.startsWith(mutabakatScope(id, '')));
      const defterYok = !girdi.muavinEtiketi;
      // Lists count only if the ledger has the account they are held against. Replaced lists join
      // them with no items, which ends their findings. Scopes in `saved` are dropped from both, or
      // the computed findings would overwrite those the user's own match has written.
      const ofLists = girdi.dosyalar
        .filter(({ sonuc, muavinHesaplari }) => muavinHesaplari.includes(sonuc.hesapOneki))
        .map((list) => ({ result: list.sonuc, isReplaced: false }))
        .concat(girdi.replaced.map((result) => ({ result, isReplaced: true })))
        .filter(({ result }) => !saved.has(mutabakatScopeKey(result)))
        .map(
          ({ result, isReplaced }) =>
            ({
              sourceType,
              scopeKey: mutabakatScopeKey(result),
              restsOn: [result.dosya.id],
              unjudged: [],
              // What an earlier list reported ends once a later one takes its place.
              items: isReplaced ? [] : mutabakatBulgulari(result, result.dosya.id),
            }) as const,
        );
      // Without a ledger every open scope of a list is ended except the saved ones; with one, only
      // those of replaced files are. The general findings follow under their own prefix, and the
      // predicate turns away what has an `anahtar` ending in ":toplam".
      return {
        sonuc,
        bulgular: [
          ...ofLists,
          ...openScopes(books, 'mutabakat:')
            .filter((key) => (defterYok ? !saved.has(key) : isOfReplaced(key)))
            .map(resolved),
          ...genelYaz(books, sonuc, defterYok, ({ anahtar }) => !anahtar.endsWith(':toplam')),
        ],
      };
    }
  }
}

/** Before the transaction and with pauses. What fails is left to `karsilastirmaYenile`, which names it. */
export const oncedenHesapla = (
  handle: DatabaseHandle,
  period: FiscalPeriodRow,
  tur: KarsilastirmaTuru,
): Promise<Computed[]> =>
  computeWithPauses(handle, period, tur).then(
    (computed) => [computed],
    () => [],
  );

async function computeWithPauses(handle: DatabaseHandle, period: FiscalPeriodRow, tur: KarsilastirmaTuru) {
  const { db } = handle;
  const journal = tur === 'mizan_yevmiye' && getActiveJournalImport(db, period.companyId, period.id);
  // Only the comparison with the journal needs this, and it is awaited first so that the steps
  // start after the journal's figures have been worked out.
  if (journal) await journalFiguresAside(handle, journal);
  return withPauses(turHesapla({ db, period }, tur), setImmediate);
}

/**
 * Writes the findings ahead as well, step by step, for a long book has thousands. What fails is left to
 * `karsilastirmaYenile`.
 */
export async function oncedenYaz(
  ctx: RefreshContext & { handle: DatabaseHandle },
  { id: periodId, companyId }: FiscalPeriodRow,
  computed: readonly Computed[],
  runId: string | null = null,
): Promise<Computed[]> {
  const written: Computed[] = [];
  for (const comparison of computed) {
    // The same choice of run as in karsilastirmaYenile, so that findings written ahead and those
    // left for later stand under one run.
    const scope = { companyId, periodId, runId: comparison.runId ?? runId };
    const left: Findings = [];
    for (const findings of comparison.bulgular) {
      const { durum } = await bulgulariAdimAdimYaz(ctx, { ...scope, ...findings });
      // Whatever wasn't written stays in the list. If the second of three requests fails, the
      // comparison goes back with that one alone, and store tries it again inside the transaction.
      if (durum !== 'ok') left.push(findings);
    }
    // The result itself isn't saved here. Each comparison is returned even when nothing is left of
    // its findings, because karsilastirmaYenile takes it as `ready` and would otherwise compute it
    // anew.
    written.push({ ...comparison, bulgular: left });
  }
  return written;
}

/**
 * A figure without a value stays without one instead of becoming a difference of 0.
 */
const minorOf = ({ value }: Figure) => value && decimalToMinor(value);

function store(
  ctx: RefreshContext,
  { id: periodId, companyId }: FiscalPeriodRow,
  { sonuc, bulgular, runId = null }: Computed,
) {
  // The full rows are kept out of the stored JSON; only the rest of the result is saved.
  const { tumSatirlar: _, ...kept } = sonuc;
  const { tur, durum, neden, kaynakEtiketi, ozet } = sonuc;
  const { satirSayisi, farkSayisi, farkliGrupSayisi, karsilastirilamayanSayisi } = ozet;
  // The canonical form gives equal results the same text, and so the same digest in `inputHash`
  // below. That digest is taken from the result and not from the books, so a changed book that
  // leads to the same result leaves it as it was.
  const resultJson = canonicalJson(figuresToCappedDto(kept));
  const scope = { companyId, periodId, runId };
  const { outcome } = saveComparisonResult(ctx.repo, {
    ...scope,
    tur,
    durum,
    neden,
    kaynakEtiketi,
    satirSayisi,
    farkSayisi,
    farkliGrupSayisi,
    karsilastirilamayanSayisi,
    enBuyukFarkMinor: minorOf(ozet.enBuyukFark),
    toplamFarkMinor: minorOf(ozet.toplamMutlakFark),
    inputHash: digestOf(resultJson),
    resultJson,
  });
  for (const findings of bulgular) {
    const written = bulgulariYazGuvenli(ctx.repo, { ...scope, ...findings }, ctx);
    // The writer reports a failure instead of throwing. Throwing here makes the savepoint around
    // store undo the comparison saved above too, so that no result stands without its findings.
    if (written.durum === 'hata') throw new Error(written.hata);
  }
  return { tur, durum, outcome };
}

interface RefreshRequest {
  period: FiscalPeriodRow;
  turler: readonly KarsilastirmaTuru[];
  /**
   * Used for kinds that bring no run of their own; if both lack one, store saves null.
   */
  runId?: string | null | undefined;
  /** What was computed before the transaction, with pauses. */
  ready?: readonly Computed[];
}

/** A kind that fails leaves nothing behind and is named; the others are still stored. */
export function karsilastirmaYenile(
  ctx: RefreshContext,
  { period, turler, runId, ready = [] }: RefreshRequest,
) {
  const stored: ReturnType<typeof store>[] = [];
  const hatalar: string[] = [];
  for (const tur of turler) {
    // One savepoint for each kind, so a failure undoes that kind alone and the loop goes on.
    const result = savepointIcinde(ctx.db, 'karsilastirma', () => {
      // What was computed ahead is found by its kind. Anything missing, also because computing it
      // ahead failed, is computed here in one go, without pauses, and a repeated failure is caught
      // by the savepoint.
      const computed =
        ready.find(({ sonuc }) => sonuc.tur === tur) ?? atOnce(turHesapla({ db: ctx.db, period }, tur));
      return store(ctx, period, { ...computed, runId: computed.runId ?? runId });
    });
    if (result.ok) stored.push(result.value);
    else {
      const { ad } = KARSILASTIRMA_TUR_BILGISI[tur];
      // The technical line goes to the log, while the returned reason is worded for the user and
      // falls back on a hint to look there.
      const reason = kullaniciIletisi(result.error, 'Ayrıntı günlük dosyasındadır.', {
        gunluk: (line) => ctx.logger.error(line),
        baglam: ad,
      });
      hatalar.push(`Karşılaştırma yenilenemedi: ${ad}. ${reason}`);
    }
  }
  // Failures don't throw, so a caller has to look at `hatalar` to learn that a kind is absent from
  // `turler`.
  return { turler: stored, hatalar };
}
