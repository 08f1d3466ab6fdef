// What no trial balance holds: the foreign amounts. They are kept as one setting for each company and period.
import { z } from 'zod';
import { mayBeValued } from '#engine/kapanis/kur-degerleme/lines.ts';
import { type KurDegerlemeSonucu, kurDegerlemesi } from '#engine/kapanis/kur-degerleme/revaluation.ts';
import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { currenciesNamedBy } from '#shared/analiz/accounts/account-currencies.ts';
import { hasBalance } from '#shared/analiz/tablolar/lines/group-sum.ts';
import type { ParsedMizanLine } from '#shared/analiz/tablolar/lines/parsed-mizan.ts';
import { currencySchema } from '#shared/contracts/fields.ts';
import { revaluationOptionsSchema } from '#shared/contracts/kapanis/kur-degerleme.ts';
import { forEachInSteps, type Steps } from '#shared/data/steps.ts';
import { VARSAYILAN_KUR_SECENEKLERI } from '#shared/kapanis/revaluation.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../db/connection.ts';
import type { RepoContext } from '../../db/history/save.ts';
import type { AnalysisRunRow } from '../../db/stores/analiz/analysis-runs.ts';
import { listBankAccounts } from '../../db/stores/banka/banks.ts';
import { ledgerCodeOn } from '../../db/stores/banka/ledger-codes.ts';
import { exchangedAccounts } from '../../db/stores/belge/exchanged-accounts.ts';
import { namedBooksLackOpening } from '../../db/stores/belge/journal-opening.ts';
import { latestFxRatesByKind } from '../../db/stores/kur/fx-rates.ts';
import { getSetting, getSettingRow, listCompanySettings, putSetting } from '../../db/stores/settings.ts';
import type { FiscalPeriodRow } from '../../db/stores/sirket/periods.ts';

type OfPeriod = { companyId: string; periodId: string };

export const revaluationKey = ({ companyId, periodId }: OfPeriod): string =>
  `kurDegerleme.${companyId}.${periodId}`;

const accountSchema = z.object({
  accountCode: z.string(),
  currency: currencySchema.nullable().catch(null),
  foreignAmount: z.string().nullable().catch(null),
  /** What it was made of: the account's balance in lira. */
  balance: z.string().nullable().catch(null),
});
const { kasaKuru, borcKuru, krediZararHesabi } = revaluationOptionsSchema.shape;
const recordSchema = z.object({
  hesaplar: z
    .array(z.unknown())
    .catch([])
    .transform((items) => items.flatMap((item) => accountSchema.safeParse(item).data ?? [])),
  secenekler: z
    .object({
      kasaKuru: kasaKuru.catch(VARSAYILAN_KUR_SECENEKLERI.kasaKuru),
      borcKuru: borcKuru.catch(VARSAYILAN_KUR_SECENEKLERI.borcKuru),
      krediZararHesabi: krediZararHesabi.catch(VARSAYILAN_KUR_SECENEKLERI.krediZararHesabi),
    })
    .catch(VARSAYILAN_KUR_SECENEKLERI),
});
type RevaluationRecord = z.output<typeof recordSchema>;

/** What can't be read counts as not entered. */
export const parseKurDegerlemeKaydi = (stored: unknown): RevaluationRecord =>
  recordSchema.catch({ hesaplar: [], secenekler: VARSAYILAN_KUR_SECENEKLERI }).parse(stored);

/** Until a period has its own, the accounts and currencies of the one that the company saved last; amounts change. */
export function revaluationRecord(db: Db, run: OfPeriod): RevaluationRecord {
  const own = getSetting(db, revaluationKey(run));
  if (own) return parseKurDegerlemeKaydi(own);
  const prefix = revaluationKey({ ...run, periodId: '' });
  const [last] = listCompanySettings(db, run.companyId)
    .filter(({ key }) => key.startsWith(prefix))
    .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
  const { hesaplar, secenekler } = parseKurDegerlemeKaydi(last && parseJson(last.valueJson));
  return {
    secenekler,
    hesaplar: hesaplar.map((account) => ({ ...account, foreignAmount: null, balance: null })),
  };
}

/** What nobody entered for this period is asked only of an account that has a balance. */
type RevaluedAccount = RevaluationRecord['hesaplar'][number] & { suggested?: true };

/**
 * With what its name in the books may not tell: the company's bank accounts in other currencies, and the customers and
 * suppliers whom a ledger shows to be paid at changing rates (`exchanged`).
 */
export function revaluedAccounts(
  db: Db,
  run: OfPeriod,
  valuationDate: string,
  exchanged: readonly string[] = [],
): Omit<RevaluationRecord, 'hesaplar'> & { hesaplar: RevaluedAccount[] } {
  const { hesaplar: known, secenekler } = revaluationRecord(db, run);
  const isEntered = getSettingRow(db, revaluationKey(run)) !== undefined;
  const hesaplar = known.map(
    (account): RevaluedAccount => (isEntered ? account : { ...account, suggested: true }),
  );
  const codes = new Set(hesaplar.map(({ accountCode }) => canonicalCode(accountCode)));
  const ofBanks = listBankAccounts(db, { companyIds: [run.companyId] }).flatMap(
    (account): RevaluedAccount[] => {
      const accountCode = ledgerCodeOn(account, valuationDate);
      if (account.currency === 'TRY' || !accountCode || codes.has(canonicalCode(accountCode))) return [];
      codes.add(canonicalCode(accountCode));
      return [
        { accountCode, currency: account.currency, foreignAmount: null, balance: null, suggested: true },
      ];
    },
  );
  const ofParties = exchanged
    .filter((code) => !codes.has(canonicalCode(code)))
    .map(
      (accountCode): RevaluedAccount => ({
        accountCode,
        currency: null,
        foreignAmount: null,
        balance: null,
        suggested: true,
      }),
    );
  return { hesaplar: [...hesaplar, ...ofBanks, ...ofParties], secenekler };
}

/** The amounts and currencies that were entered for accounts go on under their new codes. */
export function moveRevalued(
  repo: RepoContext,
  place: OfPeriod,
  movedTo: (code: string) => string | undefined,
): void {
  const { hesaplar, secenekler } = revaluationRecord(repo.db, place);
  const moved = hesaplar.map((account) => ({
    ...account,
    accountCode: movedTo(canonicalCode(account.accountCode)) ?? account.accountCode,
  }));
  if (moved.some(({ accountCode }, at) => accountCode !== hesaplar[at]?.accountCode))
    putSetting(
      repo,
      revaluationKey(place),
      { hesaplar: moved, secenekler },
      { reason: 'Hesap planı değişti: kur değerlemesinin hesapları yeni kodlarını aldı' },
    );
}

type RunOfPeriod = OfPeriod & Pick<AnalysisRunRow, 'trialBalanceId'>;

/** The lines need be no more than those that may be valued and, for an entry, the fixed assets. */
export function kurDegerlemeHesabi(
  db: Db,
  run: RunOfPeriod,
  lines: readonly ParsedMizanLine[],
  { hesaplar: known, secenekler }: ReturnType<typeof revaluedAccounts>,
  valuationDate: string,
) {
  const inUse = new Set(lines.filter(hasBalance).map(({ accountCode }) => canonicalCode(accountCode)));
  const hesaplar = known.filter(
    ({ suggested, accountCode }) => !suggested || inUse.has(canonicalCode(accountCode)),
  );
  const currencies = new Set([
    ...hesaplar.flatMap(({ currency }) => currency ?? []),
    ...lines.flatMap(currenciesNamedBy),
  ]);
  const rates = latestFxRatesByKind(db, [...currencies], valuationDate).map((day) => ({
    ...day,
    banknoteBuying: day.buying,
    sources: { ...day.sources, banknoteBuying: day.sources.buying },
  }));
  return kurDegerlemesi({
    valuationDate,
    lines,
    rates,
    entries: hesaplar,
    options: secenekler,
    lacksOpening: namedBooksLackOpening(db, run),
  });
}

/** None until a user has entered a foreign amount, or said that all accounts are in lira. */
export function* kurDegerlemeOf(
  db: Db,
  run: RunOfPeriod,
  lines: readonly ParsedMizanLine[],
  period: FiscalPeriodRow,
): Steps<KurDegerlemeSonucu | null> {
  const { endDate: valuationDate } = period;
  const { hesaplar } = revaluationRecord(db, run);
  const isLira = hesaplar.length > 0 && hesaplar.every(({ currency }) => currency === 'TRY');
  if (!isLira && !hesaplar.some(({ foreignAmount }) => foreignAmount?.trim())) return null;
  const record = revaluedAccounts(db, run, valuationDate, yield* exchangedAccounts(db, period));
  const isValued = mayBeValued(record.hesaplar);
  const codes = new Set<string>();
  yield* forEachInSteps(lines, (line) => {
    if (isValued(line)) codes.add(line.accountCode.trim());
  });
  const own = lines.filter(({ accountCode }) => codes.has(accountCode.trim()));
  return yield* kurDegerlemeHesabi(db, run, own, record, valuationDate);
}
