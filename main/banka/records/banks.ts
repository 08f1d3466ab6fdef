/*
 * Serves banks, the accounts companies hold at them and the count of records tied to an account.
 * Bank changes are made step by step here: role check, stored row, save, then announcement with
 * the row before and after. Account changes run through the shared record writer, which gets its
 * rules from the object at the end. Banks carry no company in these calls, so closing one has to
 * look beyond the companies the user sees. The link count serves both as an answer to the client
 * and as the guard on an account's bank and currency.
 */
import { BANK_EDITOR_REASON, mayEditBanks, ONLY_ACTIVE_ACCOUNT } from '#shared/banka/kayit/rules.ts';
import { CLOSABLE_STATUSES } from '#shared/banka/kayit/vocabulary.ts';
import {
  bankAccountContracts,
  bankAccountLinks,
  banksCreate,
  banksList,
  banksSetStatus,
  banksUpdate,
  bankUsersList,
} from '#shared/contracts/banka/banks.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { karsilastirmaTetikleAralik } from '../../belge/comparisons.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { bankAccounts, banks } from '../../db/schema/index.ts';
import {
  type BankAccountRow,
  type BankRow,
  getBank,
  listBankAccounts,
  listBanks,
} from '../../db/stores/banka/banks.ts';
import { latestCashBalances, listAccountBalances } from '../../db/stores/nakit/account-balances.ts';
import { listBankStatements } from '../../db/stores/nakit/bank-statements.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { listUsers } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import { changeStatus, requireOwned } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { assertBank } from './references.ts';
import { announce, listFilter, recordWriter } from './writer.ts';

/**
 * Has to be called after this module has been evaluated, since accounts is a const declared at the
 * end and can't be read before that.
 */
export function registerBankService(router: Router): void {
  router.handle(banksList, (input, { db }) => listBanks(db, input));
  router.handle(banksCreate, createBank);
  router.handle(banksUpdate, updateBank);
  router.handle(banksSetStatus, setBankStatus);
  // Accounts belong to companies, so the request goes through listFilter with the context; the
  // bank list above takes the input as it comes.
  router.handle(bankAccountContracts.list, (input, ctx) =>
    listBankAccounts(ctx.db, listFilter(ctx, input, CLOSABLE_STATUSES)),
  );
  router.handle(bankAccountContracts.create, accounts.create);
  router.handle(bankAccountContracts.update, accounts.update);
  router.handle(bankAccountContracts.setStatus, setAccountStatus);
  router.handle(bankAccountLinks, countLinks);
  router.handle(bankUsersList, (_, { db }) => listUsers(db).filter(({ status }) => status === 'aktif'));
}

function assertBankEditor(ctx: HandlerContext): void {
  if (!mayEditBanks(ctx.requireUser().role)) throw new ZvError('YETKI_YOK', BANK_EDITOR_REASON);
}

/**
 * The role is checked before the lookup, so a user without the right gets YETKI_YOK even for an id
 * that doesn't exist.
 */
function requireBank(ctx: HandlerContext, id: string) {
  assertBankEditor(ctx);
  const bank = getBank(ctx.db, id);
  if (!bank) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Banka'));
  return bank;
}

function createBank(input: InputOf<typeof banksCreate>, ctx: HandlerContext) {
  assertBankEditor(ctx);
  const after = saveWithHistory(banks, input, ctx.repo);
  announce(ctx, { table: 'banks', id: after.id, after });
  return after;
}

function updateBank(input: InputOf<typeof banksUpdate>, ctx: HandlerContext) {
  const before = requireBank(ctx, input.id);
  // Only 'arsiv' blocks editing here; a bank that is merely 'kapali' can still be corrected.
  if (before.status === 'arsiv')
    throw new ZvError('DOGRULAMA', 'Arşivdeki banka düzenlenemez. Önce yeniden etkinleştirin.');
  const after = saveWithHistory(banks, input, ctx.repo);
  announce(ctx, { table: 'banks', id: after.id, before, after });
  return after;
}

/** What all companies have at a closed bank counts as 0, also for those whom the user doesn't see. */
function assertNobodyElseHasMoney({ db, scope }: HandlerContext, { id: bankId, shortName }: BankRow): void {
  // Whoever has access to all companies sees the money concerned, so nothing hidden has to be
  // reported.
  if (scope.all) return;
  // Keeps the companies outside the user's scope: with A, B and C stored and only A in scope, this
  // gives B and C.
  const companyIds = listCompanies(db).flatMap(({ id }) => (scope.ids.has(id) ? [] : id));
  const accounts = listBankAccounts(db, { companyIds, bankId, statuses: ['aktif'] });
  // One active account is enough to refuse, even without a balance. Otherwise a latest balance
  // other than 0 refuses, a negative one included.
  if (accounts.length || latestCashBalances(db, { companyIds, bankId }).some(({ totalMinor }) => totalMinor))
    throw new ZvError(
      'DOGRULAMA',
      `Erişiminiz olmayan şirketler de ${shortName} ile çalışıyor; banka kapanırsa onların parası da 0 sayılır. Kendi şirketinizin hesaplarını banka dosyasından kapatın.`,
    );
}

function setBankStatus(input: InputOf<typeof banksSetStatus>, ctx: HandlerContext) {
  const bank = requireBank(ctx, input.id);
  // Runs for each target but 'aktif', so archiving a closed bank is checked again while reopening
  // one isn't. It comes before changeStatus, so a refusal leaves the bank as it was.
  if (input.status !== 'aktif') assertNobodyElseHasMoney(ctx, bank);
  const saved = changeStatus(ctx, banks, bank, input, ['aktif']);
  announce(ctx, {
    table: 'banks',
    id: bank.id,
    before: { status: bank.status },
    after: { status: saved.status },
    reason: input.reason,
  });
  return saved;
}

function countLinks(account: InputOf<typeof bankAccountLinks>, ctx: HandlerContext) {
  const { id: bankAccountId } = requireOwned(ctx, bankAccounts, account, 'Banka hesabı');
  // Archived statements and balances aren't counted, so they don't tie an account to its bank or
  // currency.
  const filter = { bankAccountId, statuses: ['aktif'] } as const;
  return {
    ekstre: listBankStatements(ctx.db, filter).length,
    bakiye: listAccountBalances(ctx.db, filter).length,
  };
}

/**
 * Wraps the writer's setStatus because the comparison has to run after the new status is saved; an
 * account without a ledgerCode skips it.
 */
function setAccountStatus(input: InputOf<typeof bankAccountContracts.setStatus>, ctx: HandlerContext) {
  const saved = accounts.setStatus(input, ctx);
  // Another account of the same sub-account can be compared once this one is gone.
  if (saved.ledgerCode) karsilastirmaTetikleAralik(ctx, saved.companyId, null, null, ['ekstre_102']);
  return saved;
}

/** Its balances and statements are amounts of that currency at that bank. */
function assertUnused(ctx: HandlerContext, account: BankAccountRow, field: string): void {
  const { ekstre, bakiye } = countLinks(account, ctx);
  if (ekstre || bakiye)
    throw fieldError(
      field,
      'Bakiye veya ekstre kaydı olan hesabın bankası ve para birimi değiştirilemez. Yeni bir hesap açın.',
    );
}

const accounts = recordWriter({
  table: bankAccounts,
  subject: 'Banka hesabı',
  open: ['aktif'],
  // Gives false for an active account and the refusal text for one in another status.
  locked: ({ status }) => status !== 'aktif' && ONLY_ACTIVE_ACCOUNT,
  check(ctx, values, stored): undefined {
    assertBank(ctx, values, stored);
    // On creation stored is undefined and nothing is compared. If both fields change on an account
    // in use, the error stands at bankId, which is tested first.
    for (const field of ['bankId', 'currency'] as const)
      if (stored && stored[field] !== values[field]) assertUnused(ctx, stored, field);
  },
});
