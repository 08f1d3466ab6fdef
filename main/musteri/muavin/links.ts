import { canonicalCode } from '#shared/analiz/accounts/account-code.ts';
import { keyOfYear } from '#shared/belge/muavin/entry.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import {
  musteriLedgerLinkList,
  musteriLedgerLinkSave,
  musteriLedgerLinkStatus,
} from '#shared/contracts/musteri/ledgers.ts';
import { addDays, localDateIso } from '#shared/dates/iso-date.ts';
import { holdsOn, meets } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { identityKey } from '#shared/text/folding.ts';
import { firmWords, partyKey } from '#shared/text/party-key.ts';
import type { Db } from '../../db/connection.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { customerLedgerLinks } from '../../db/schema/index.ts';
import { listLedgerBatches } from '../../db/stores/belge/ledger-batches.ts';
import {
  accountOfCode,
  firstNameOfCode,
  hasOtherCode,
  nameOfCode,
} from '../../db/stores/belge/ledger-entries.ts';
import {
  type CustomerLedgerLinkRow,
  linkSpan,
  listLedgerLinks,
} from '../../db/stores/musteri/customer-ledger-links.ts';
import { type CustomerRow, listCustomers } from '../../db/stores/musteri/customers.ts';
import { companyIdsInReach, type HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { provided } from '../../runtime/provided.ts';
import { assertCustomerAccess, requireCustomer, requireRecord, requireWritableCustomer } from '../access.ts';
import { type ArchiveChange, setArchived } from '../archiving.ts';
import { movedCodes } from './moved-codes.ts';

/** Another year's chart of accounts may have a customer's account under another code. */
export const otherYears = provided<{ link(ctx: HandlerContext, customer: CustomerRow): void }>(
  'Cari kodlarının öteki yıllardaki karşılığı',
);

export function registerLinkHandlers(router: Router): void {
  router.handle(musteriLedgerLinkList, list);
  router.handle(musteriLedgerLinkSave, save);
  router.handle(musteriLedgerLinkStatus, setStatus);
}

const toLedgerLink = (link: CustomerLedgerLinkRow, { title }: CustomerRow) => ({
  ...link,
  customerTitle: title,
});

const customersById = (db: Db, companyIds: readonly string[] | null) =>
  new Map(listCustomers(db, { companyIds, includeClosed: true }).map((customer) => [customer.id, customer]));

/**
 * The company's customers, closed ones too, by the codes that are theirs on the day, in their canonical form. Of codes that
 * no other firm ever had, the old ones count as well.
 */
export function linkedCustomers(
  db: Db,
  companyId: string,
): (day: string) => ReadonlyMap<string, CustomerRow> {
  const known = customersById(db, [companyId]);
  const links = listLedgerLinks(db, { companyId });
  const moved = movedCodes(db, companyId, links);
  const given = [
    ...moved.filter(({ customerId }) => customerId === null),
    ...links.flatMap(({ counterpartyCode, closedFrom }) =>
      closedFrom ? { code: canonicalCode(counterpartyCode), from: closedFrom } : [],
    ),
  ];
  const days = new Map<string, ReadonlyMap<string, CustomerRow>>();
  function linkedOn(day: string): ReadonlyMap<string, CustomerRow> {
    const found = new Map<string, CustomerRow>();
    const link = (code: string, customerId: string | null) => {
      const customer = customerId === null ? undefined : known.get(customerId);
      if (customer) found.set(code, customer);
      else found.delete(code);
    };
    const ofDay = links.filter((one) => holdsOn(linkSpan(one), day));
    for (const { counterpartyCode, customerId } of ofDay) link(canonicalCode(counterpartyCode), customerId);
    for (const { code, customerId, from } of moved) if (from <= day) link(code, customerId);
    // Who has linked a code since it is another's has seen whose it is.
    for (const { counterpartyCode, customerId, validFrom } of ofDay)
      if (validFrom) link(canonicalCode(counterpartyCode), customerId);
    // Until his new code is known, he owes under the one that is another's by now.
    for (const { code, from } of given) {
      const lastDay = addDays(from, -1);
      const customer = from <= day ? customersOn(lastDay).get(code) : undefined;
      if (customer) found.set(canonicalCode(keyOfYear(code, lastDay)), customer);
    }
    return found;
  }
  function customersOn(day: string): ReadonlyMap<string, CustomerRow> {
    const found = days.get(day) ?? linkedOn(day);
    days.set(day, found);
    return found;
  }
  return customersOn;
}

/** More would fill the screen that they are to be read on. */
const MOST_DOUBTS = 5;

/**
 * Asks about codes that bear another firm's name since they were linked: a new customer may never have got his code. Whoever
 * linked a code that had entries under its present name has seen whose it is.
 */
export function linkDoubts(
  db: Db,
  companyId: string,
): (codes: readonly { key: string; name: string; customer: CustomerRow | undefined }[]) => string[] {
  const links = new Map(
    listLedgerLinks(db, { companyId }).map((link) => [
      identityKey(link.customerId, canonicalCode(link.counterpartyCode)),
      link,
    ]),
  );
  const ledgers = listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin', includeArchived: true });
  const isSeen = (link: CustomerLedgerLinkRow, key: string, name: string): boolean => {
    const linkedOn = localDateIso(new Date(link.updatedAt));
    const spellings = [...new Set([key, link.counterpartyCode, canonicalCode(key)])];
    // Each sync writes the program's journal anew: only its days tell what it held.
    const known = ledgers.filter(({ batch: { source, status, createdAt } }) =>
      source === 'yevmiye' ? status === 'aktif' : createdAt <= link.updatedAt,
    );
    // Codes may also be linked before the first ledger is there.
    return (known.length ? known : ledgers).some(({ batch }) => {
      const seen = firstNameOfCode(db, batch.id, spellings, linkedOn);
      return seen && mayBeSameFirm(seen, name);
    });
  };
  return (codes) =>
    codes
      .flatMap(({ key, name, customer }) => {
        if (!customer || name === key || mayBeSameFirm(customer.title, name)) return [];
        const link = links.get(identityKey(customer.id, canonicalCode(key)));
        return link && !isSeen(link, key, name)
          ? `${key} kodu "${customer.title}" müşterisine bağlı, muavinde ise "${name}" adıyla geçiyor. Başka bir firmaysa müşteri dosyasının Cari sekmesinde bağlantıyı arşive alın; firmanın adı değiştiyse dosyadaki unvanı düzeltin.`
          : [];
      })
      .slice(0, MOST_DOUBTS);
}

/** Firms of one trade share its words: what comes first in a name tells it from theirs. */
const holdsBrandOf = (name: string, other: string): boolean => {
  const [brand] = firmWords(other);
  return (
    brand !== undefined && firmWords(name).some((word) => word.startsWith(brand) || brand.startsWith(word))
  );
};

const mayBeSameFirm = (title: string, name: string): boolean =>
  partyKey(title) === partyKey(name) || holdsBrandOf(title, name) || holdsBrandOf(name, title);

function list(filter: InputOf<typeof musteriLedgerLinkList>, ctx: HandlerContext) {
  assertCustomerAccess(ctx);
  const asked = filter.customerId ? requireCustomer(ctx, filter.customerId) : null;
  const accountOf = asked ? accountReader(ctx.db, asked.companyId) : () => null;
  const inReach = customersById(ctx.db, companyIdsInReach(ctx, filter.companyId) ?? null);
  return listLedgerLinks(ctx.db, filter).flatMap((link) => {
    const customer = inReach.get(link.customerId);
    return customer ? { ...toLedgerLink(link, customer), accountCode: accountOf(link.counterpartyCode) } : [];
  });
}

/** Tells on which account the newest ledger books a code; most codes are accounts themselves. */
function accountReader(db: Db, companyId: string): (code: string) => string | null {
  const newest = listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin' })
    .map(({ batch }) => batch)
    .reduce<{ id: string; periodEnd: string | null } | null>(
      (last, batch) => ((batch.periodEnd ?? '') > (last?.periodEnd ?? '') ? batch : last),
      null,
    );
  return (code) => (/^\d{3}/.test(code) ? code : newest && accountOfCode(db, newest.id, code));
}

interface CodeDays {
  since: string;
  /** The first day on which it is another firm's. */
  until: string | null;
}

/** On which days the code is the customer's, where the ledgers show that another firm had it before or has it now. */
function daysOfCode(db: Db, { companyId, title }: CustomerRow, code: string): CodeDays {
  const all = listLedgerBatches(db, { companyIds: [companyId], kind: 'muavin' })
    .flatMap(({ batch: { id, periodStart } }) => (periodStart ? { id, from: periodStart } : []))
    .sort((a, b) => (a.from > b.from ? -1 : 1));
  const uploads = all.flatMap((upload) => {
    const name = nameOfCode(db, upload.id, code);
    return name ? { ...upload, name } : [];
  });
  type Named = (typeof uploads)[number];
  const isSame = (one: Named | undefined, other: Named | undefined) =>
    partyKey(one?.name ?? null) === partyKey(other?.name ?? null);
  // A firm that only changed its name keeps its code.
  const areTwo = (one: Named, other: Named) =>
    hasOtherCode(db, one.id, other.name, code) || hasOtherCode(db, other.id, one.name, code);
  const [present] = uploads;
  const isOwn = ({ name }: Named) => partyKey(name) === partyKey(title);
  // Who had it goes on under another code, and its new firm has no entries yet.
  const left =
    present &&
    !mayBeSameFirm(title, present.name) &&
    all.findLast(({ id, from }) => from > present.from && hasOtherCode(db, id, present.name, code));
  if (left) return { since: left.from, until: null };
  const own = uploads.find(isOwn);
  const next = own && uploads.findLast((one) => one.from > own.from && !isSame(one, own));
  const until = next && areTwo(own, next) ? next.from : null;
  const owned = until ? uploads.filter(({ from }) => from < until) : uploads;
  const place = owned.findIndex((one) => !isSame(one, owned[0]));
  const [first, before] = [owned[place - 1], owned[place]];
  return { since: first && before && areTwo(first, before) ? first.from : '', until };
}

function save(input: InputOf<typeof musteriLedgerLinkSave>, ctx: HandlerContext) {
  const customer = requireWritableCustomer(ctx, input.customerId);
  const { companyId } = customer;
  const { since, until } = daysOfCode(ctx.db, customer, input.counterpartyCode);
  const ofCode = listLedgerLinks(ctx.db, { companyId, includeArchived: true }).filter(
    ({ counterpartyCode }) => canonicalCode(counterpartyCode) === canonicalCode(input.counterpartyCode),
  );
  const span = linkSpan({ validFrom: since, closedFrom: until });
  const last = until
    ? (ofCode.find((one) => one.status === 'aktif' && meets(linkSpan(one), span)) ??
      ofCode.find(({ validFrom }) => validFrom === since))
    : ofCode.find(({ closedFrom }) => !closedFrom);
  const isEarlier = !until && last && last.validFrom < since && last.customerId !== customer.id;
  if (isEarlier && last.status === 'aktif')
    saveWithHistory(
      customerLedgerLinks,
      { id: last.id, version: last.version, closedFrom: since },
      ctx.repo,
      'Cari kodu başka bir firmaya verildi.',
    );
  const known = isEarlier ? undefined : last;
  const ended = until ? [] : ofCode.map(({ closedFrom }) => closedFrom ?? '');
  const validFrom = [since, ...ended].sort().at(-1) ?? '';
  if (known?.status === 'aktif')
    throw fieldError(
      'counterpartyCode',
      known.customerId === customer.id
        ? 'Bu cari kodu bu müşteriye zaten bağlı.'
        : `Bu cari kodu "${requireCustomer(ctx, known.customerId).title}" müşterisine bağlı; önce o bağlantıyı arşive alın.`,
    );
  const link = known
    ? saveWithHistory(
        customerLedgerLinks,
        { id: known.id, version: known.version, customerId: customer.id, closedFrom: until, status: 'aktif' },
        ctx.repo,
        'Bağlantı yeniden kuruldu.',
      )
    : saveWithHistory(customerLedgerLinks, { ...input, companyId, validFrom, closedFrom: until }, ctx.repo);
  auditRecord(ctx, { table: 'customer_ledger_links', id: link.id, companyId, after: input });
  otherYears.get().link(ctx, customer);
  return toLedgerLink(link, customer);
}

function setStatus(change: ArchiveChange, ctx: HandlerContext) {
  const link = requireRecord(ctx, customerLedgerLinks, change.id, 'Cari bağlantısı');
  const customer = requireWritableCustomer(ctx, link.customerId);
  return toLedgerLink(
    setArchived(ctx, customerLedgerLinks, link, change, { companyId: link.companyId, subject: 'Bağlantı' }),
    customer,
  );
}
