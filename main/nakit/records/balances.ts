/*
 * Shows what accounts, banks and cash boxes hold on a given day, and keeps the balances that were
 * typed in. A new or corrected balance passes validateBalance, which also settles its bank, before
 * it is saved and then audited. Corrections and status changes first go through requireEntered,
 * which keeps rows that came from a statement out of reach.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  BALANCE_RECORD_LIMIT,
  balancesCreate,
  balancesOverview,
  balancesSetStatus,
  balancesUpdate,
} from '#shared/contracts/nakit/balances.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { accountBalances, balanceTotals, blockedExceedsTotal } from '#shared/nakit/daily/balances.ts';
import { withSharedEnds } from '#shared/nakit/daily/told-by-statements.ts';
import { BALANCE_MAX_AGE_DAYS } from '#shared/nakit/thresholds.ts';
import { cappedFigures } from '#shared/wire/capped-figures.ts';
import { assertBank } from '../../banka/records/references.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { accountBalances as balanceTable, bankAccounts } from '../../db/schema/index.ts';
import {
  type AccountBalanceRow,
  findActiveBalance,
  latestCashBalances,
  listAccountBalances,
  listCashBalances,
} from '../../db/stores/nakit/account-balances.ts';
import { statementsSince } from '../../db/stores/nakit/bank-statements.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { changeStatus, requireActiveCompany, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { loadCashNames } from './cash-data.ts';
import { balanceRecordDto, balanceViewDto, issueDto } from './dtos.ts';
import { heldBalances } from './held-balances.ts';
import { auditSaved, auditStatus } from './record-writes.ts';
export function registerBalanceService(router: Router): void {
  router.handle(balancesOverview, balancesOverviewView);
  router.handle(balancesCreate, create);
  router.handle(balancesUpdate, update);
  router.handle(balancesSetStatus, setStatus);
}

/**
 * Names the table in audit entries; the saves take the table object, imported as balanceTable.
 */
const TABLE = 'account_balances';

/**
 * validateBalance is generic over these fields, so the id that a correction carries comes back out
 * of it and the save meets the existing row.
 */
type BalanceFields = InputOf<typeof balancesCreate>;

function balancesOverviewView(
  input: InputOf<typeof balancesOverview>,
  ctx: HandlerContext,
): ResultOf<typeof balancesOverview> {
  const { bankId, currency, asOf = localDateIso(ctx.nowDate) } = input;
  const companyIds = companyIdsInReach(ctx, input.companyId);
  const names = loadCashNames(ctx.db, companyIds);
  const filter = { companyIds, bankId, currency };
  // Statements are read back only as far as the age limit for balances: if that were 7 days, a
  // view for 10 March would start at 3 March.
  const statements = statementsSince(ctx.db, companyIds, addDays(asOf, -BALANCE_MAX_AGE_DAYS.value));
  const { accounts, issues } = accountBalances(
    heldBalances(
      ctx.db,
      latestCashBalances(ctx.db, { ...filter, to: asOf }),
      withSharedEnds(statements),
      asOf,
    ),
    asOf,
    { labeler: names.labeler },
  );
  // The day asked for does not limit this list, unlike the account views above: a view of an
  // earlier day can still list records dated after it.
  const newest = { ...filter, limit: BALANCE_RECORD_LIMIT };
  const records = input.includeArchived
    ? listAccountBalances(ctx.db, newest)
    : listCashBalances(ctx.db, { ...newest, statuses: ['aktif'] });
  // Totals are built from the account views, not from the records, so the record limit never cuts
  // them short.
  return {
    asOf,
    accounts: accounts.map((account) => balanceViewDto(account, names)),
    totals: cappedFigures(balanceTotals(accounts)),
    issues: issues.map((found) => issueDto(found, names)),
    records: records.map((row) => balanceRecordDto(row, names)),
  };
}

/**
 * Where the money lies: in an account, with a bank, or in the cash box. A balance stays correctable after its bank was
 * closed or its account archived.
 */
function resolveScope(
  ctx: HandlerContext,
  { companyId, bankAccountId, bankId, currency }: BalanceFields,
  edited?: AccountBalanceRow,
) {
  if (!bankAccountId) {
    assertBank(ctx, { bankId }, edited);
    return { bankId, bankAccountId };
  }
  const account = requireOwned(ctx, bankAccounts, { id: bankAccountId, companyId }, 'Banka hesabı');
  // An archived account is accepted only if the edited record already lies in it. Its old balance
  // can be corrected, but no balance can be moved there from another account.
  if (account.status === 'arsiv' && account.id !== edited?.bankAccountId)
    throw fieldError('bankAccountId', 'Arşivdeki hesaba bakiye girilemez.');
  if (account.currency !== currency)
    throw fieldError(
      'currency',
      `Seçilen hesap ${account.currency} cinsindendir; bakiyenin para birimi hesapla aynı olmalıdır.`,
    );
  // A missing bank is filled in from the account, while a different one is refused rather than
  // silently replaced.
  if (bankId && bankId !== account.bankId)
    throw fieldError('bankId', 'Seçilen banka, hesabın bankasıyla aynı olmalıdır.');
  return { bankId: account.bankId, bankAccountId };
}

/** The balance as it is to be stored. */
export function validateBalance<Fields extends BalanceFields>(
  ctx: HandlerContext,
  input: Fields,
  edited?: AccountBalanceRow,
): Fields {
  if (input.balanceDate > localDateIso(ctx.nowDate))
    throw fieldError('balanceDate', 'Bakiye tarihi bugünden sonra olamaz; gerçekleşmemiş bakiye girilmez.');
  if (blockedExceedsTotal(input))
    throw fieldError('blockedMinor', 'Bloke tutarı toplam bakiyeden büyük olamaz.');
  // The resolved scope must overwrite the input before the duplicate search, so that the search
  // and the save both see the account's own bank.
  const balance = { ...input, ...resolveScope(ctx, input, edited) };
  // The edited record's own id is passed along because an active record would otherwise count as
  // its own duplicate.
  if (findActiveBalance(ctx.db, balance, edited?.id))
    throw fieldError(
      'balanceDate',
      'Bu hesap için bu tarihte zaten bakiye kaydı var. Mevcut kaydı düzeltin ya da başka bir tarih seçin.',
    );
  return balance;
}

/**
 * Hands back the stored row, which callers use as the state before the change. A statement's
 * balance is archived together with its statement, so it cannot be changed alone.
 */
function requireEntered(
  ctx: HandlerContext,
  { id, companyId }: { id: string; companyId: string },
): AccountBalanceRow {
  const balance = requireOwned(ctx, balanceTable, { id, companyId }, 'Bakiye');
  if (balance.source === 'ekstre')
    throw new ZvError(
      'DOGRULAMA',
      'Ekstre kaynaklı satır değiştirilemez. Yanlışsa ekstreyi arşive alın; bakiyesi de onunla arşivlenir.',
    );
  return balance;
}

const answer = (ctx: HandlerContext, row: AccountBalanceRow) =>
  balanceRecordDto(row, loadCashNames(ctx.db, [row.companyId]));

function create(input: BalanceFields, ctx: HandlerContext) {
  // Asked only for a new record; corrections and status changes do not ask it.
  requireActiveCompany(ctx, input.companyId);
  const balance = saveWithHistory(balanceTable, validateBalance(ctx, input), ctx.repo, 'Bakiye girildi');
  auditSaved(ctx, TABLE, balance);
  return answer(ctx, balance);
}

function update(input: InputOf<typeof balancesUpdate>, ctx: HandlerContext) {
  const before = requireEntered(ctx, input);
  if (before.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Arşivdeki bakiye kaydı düzeltilemez. Önce yeniden etkinleştirin.');
  ctx.assertMonthOpen(before.companyId, before.balanceDate);
  // The stored row goes in as the edited one, which keeps its archived account acceptable.
  const after = saveWithHistory(
    balanceTable,
    validateBalance(ctx, input, before),
    ctx.repo,
    'Bakiye düzeltildi',
  );
  auditSaved(ctx, TABLE, after, before);
  return answer(ctx, after);
}

function setStatus(input: InputOf<typeof balancesSetStatus>, ctx: HandlerContext) {
  const before = requireEntered(ctx, input);
  ctx.assertMonthOpen(before.companyId, before.balanceDate);
  if (input.status === 'aktif') {
    // Another balance may have been entered for the same account and day while this one was
    // archived. Checking here first gives a message about reactivating; validateBalance would
    // answer with a field error on the date.
    if (findActiveBalance(ctx.db, before, before.id))
      throw new ZvError(
        'DOGRULAMA',
        'Aynı hesap ve tarih için başka bir güncel bakiye kaydı var; bu kayıt yeniden etkinleştirilemez.',
      );
    // Called only for what it throws, its result is dropped. The stored row serves as both input
    // and edited record, so an account archived in the meantime does not block reactivation.
    validateBalance(ctx, before, before);
  }
  const after = changeStatus(ctx, balanceTable, before, input, ['aktif']);
  auditStatus(ctx, TABLE, before, after, input.reason);
  return answer(ctx, after);
}
