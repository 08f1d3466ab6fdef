/*
 * Turns the office data that loadOfisData reads into the payloads of three screens: the client
 * portfolio, the document requests, and the contracts with their fees. Each builder loads the data
 * once, summarizes it for the same day and passes both to commonFields along with a sentence for
 * an empty list. Its own rows are then joined in memory through maps keyed by id, so they keep the
 * order of the loaded rows. Nothing is written here.
 */
import type {
  BelgeIstemeView,
  PortfoyView,
  SozlesmeAlacakView,
} from '#shared/contracts/takvim/ofis-views.ts';
import { isTaxDeadline, ofisTaxKey } from '#shared/parametre/tax-deadline.ts';
import { buildDocRequestDraft } from '#shared/takvim/ofis/doc-request.ts';
import { computeFeeBook } from '#shared/takvim/ofis/fee-book.ts';
import { isDocLate, type OfficeSummary, sorunlar } from '#shared/takvim/ofis/summary.ts';
import { OFIS_SEND_NOTE, ofisIssue } from '#shared/takvim/ofis/vocabulary.ts';
import { compareText } from '#shared/text/folding.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { ofisWorkTitles } from '../../db/stores/takvim/office.ts';
import { listTaxCalendar } from '../../db/stores/takvim/tax-calendar.ts';
import {
  activeClients,
  commonFields,
  contractsOfFees,
  endsOfContracts,
  isActive,
  isAwaited,
  isLive,
  loadOfisData,
  nameOf,
  type OfisData,
  summarize,
  type ViewOptions,
} from './data.ts';

/**
 * Cuts the issues sent for a client, not those counted: overdueWork is taken from the full list
 * before the cut.
 */
const MOST_ISSUES_OF_A_CLIENT = 20;

const unknownTax = (taxType: string) =>
  ofisIssue(
    'vergi_taninmadi',
    'uyari',
    `${taxType}: vergi takviminde bu adda bir vergi yok, bu yüzden iş önerilmez. Türü listeden seçin ya da işlerini elle açın.`,
  );

/**
 * Starts from the companies, not the clients, so a company without a client record still gets a
 * row, with a null client and null names. Only the first client and the first count of a company
 * are read.
 */
export function portfolioRows(data: OfisData, summary: OfficeSummary): PortfoyView['rows'] {
  const byCompany = <Row extends { companyId: string }>(rows: readonly Row[]) =>
    Map.groupBy(rows, ({ companyId }) => companyId);
  const [clients, obligations] = [byCompany(data.clients), byCompany(data.obligations)];
  const [counts, issues] = [byCompany(data.workCounts), byCompany(summary.issues)];
  return data.companies.map(({ id, code, name, email }) => {
    const client = clients.get(id)?.[0] ?? null;
    // A company without any work has no group here; the defaults make its figures 0, where
    // undefined would turn openWork into NaN.
    const { total = 0, completed = 0 } = counts.get(id)?.[0] ?? {};
    // Warnings about unknown taxes stand first so that the cut can't push them out behind the
    // rest: with 3 of them and 25 other issues, the row carries the 3 and the first 17 others. An
    // obligation is known when its ofisTaxKey is in the calendar, so spellings that share a key
    // count as one tax.
    const own = [
      ...(obligations.get(id) ?? []).flatMap(({ taxType }) =>
        data.calendarTaxes.has(ofisTaxKey(taxType)) ? [] : unknownTax(taxType),
      ),
      ...sorunlar(issues.get(id) ?? []).map(({ issue }) => issue),
    ];
    return {
      companyId: id,
      companyCode: code,
      companyName: name,
      companyEmail: email,
      client,
      responsibleName: (client && data.userName.get(client.responsibleUserId)) ?? null,
      reviewerName: (client && data.userName.get(client.reviewerUserId)) ?? null,
      obligations: obligations.get(id) ?? [],
      totalWork: total,
      completedWork: completed,
      openWork: total - completed,
      overdueWork: own.filter((issue) => issue.code === 'gecikmis_is').length,
      issues: own.slice(0, MOST_ISSUES_OF_A_CLIENT),
    };
  });
}

export function buildPortfoyView(db: Db, options: ViewOptions): PortfoyView {
  const data = loadOfisData(db, options);
  const summary = summarize(data, options.today);
  // No active client means there is nothing to open work for, so the sentence asks for a client
  // first.
  const emptyText = activeClients(data).length
    ? "Açık bir iş görünmüyor; Dönem İş Listesi'nden Vade Takvimi'ne göre yeni işler oluşturabilirsiniz."
    : 'Portföye bir mükellef ekleyerek başlayın.';
  return {
    ...commonFields('portfoy', data, summary, options, emptyText),
    taxTypes: [
      ...new Set(
        listTaxCalendar(db)
          .filter(isTaxDeadline)
          .map(({ taxType }) => taxType),
      ),
    ].sort(compareText),
    rows: portfolioRows(data, summary),
  };
}

/** One letter for each client and period with documents still to come. */
function draftsOf(data: OfisData, today: string): BelgeIstemeView['drafts'] {
  const emails = new Map(data.companies.map(({ id, email }) => [id, email]));
  const awaited = data.docs.filter(isAwaited(data, today));
  // A missing period label is grouped under an empty one, so lines without a period share one
  // letter per client. Three lines of a client, two for "Mart" and one without a period, make two
  // drafts. A group has at least one line, so its first can speak for the client and the period,
  // while lineIds names all the lines that the letter covers.
  return [
    ...Map.groupBy(awaited, ({ clientId, periodLabel }) => `${clientId} ${periodLabel ?? ''}`).values(),
  ].flatMap((items) =>
    items.slice(0, 1).map(({ clientId, companyId, periodLabel }) => ({
      clientId,
      companyId,
      companyName: nameOf(data, companyId),
      companyEmail: emails.get(companyId) ?? null,
      periodLabel,
      ...buildDocRequestDraft({ clientName: nameOf(data, companyId), periodLabel, items }),
      lineIds: items.map(({ id }) => id),
    })),
  );
}

export function buildBelgeIstemeView(db: Db, options: ViewOptions): BelgeIstemeView {
  const data = loadOfisData(db, options);
  // Lines that belong to no work item are dropped before the titles are looked up; their workTitle
  // becomes null below.
  const titles = ofisWorkTitles(
    db,
    data.docs.flatMap(({ workItemId }) => workItemId ?? []),
  );
  const drafts = draftsOf(data, options.today);
  const isStillAwaited = isAwaited(data, options.today);
  const noneAwaited = data.docs.length
    ? 'Müşteriden bekleyen belge görünmüyor.'
    : 'Henüz belge isteme satırı yok.';
  // Drafts mean that documents are awaited, so the sentence may then say no more than that none is
  // late. Without drafts, noneAwaited tells an empty list from one with nothing awaited.
  const emptyText = drafts.length ? 'Beklenen belgelerin son tarihi geçmedi.' : noneAwaited;
  return {
    ...commonFields('belgeIsteme', data, summarize(data, options.today), options, emptyText),
    lines: data.docs.map((line) => ({
      line,
      companyName: nameOf(data, line.companyId),
      workTitle: titles.get(line.workItemId ?? '') ?? null,
      late: isStillAwaited(line) && isDocLate(line, options.today),
    })),
    drafts,
    clients: activeClients(data),
    works: data.works.filter(isLive(data)),
    sendNote: OFIS_SEND_NOTE,
  };
}

/**
 * Stands in for a fee that has no row in the fee book, so that each fee sent has the same money
 * fields.
 */
const UNCOUNTED = { paidMinor: 0, openMinor: 0, overpaidMinor: 0, overdue: false, daysOverdue: 0 };

export function buildSozlesmeAlacakView(db: Db, options: ViewOptions): SozlesmeAlacakView {
  const data = loadOfisData(db, options);
  const summary = summarize(data, options.today);
  const booked = new Map(summary.feeBook.rows.map((row) => [row.feeId, row]));
  const contracts = new Map(contractsOfFees(data).map((contract) => [contract.id, contract]));
  const payments = Map.groupBy(data.payments, ({ feeId }) => feeId);
  const endOf = endsOfContracts(data);
  const noneOpen = data.contracts.length ? 'Bekleyen alacak görünmüyor.' : 'Henüz hizmet sözleşmesi yok.';
  // The totals need the settled fees and payments too, which are kept apart in data.settled, so a
  // second fee book is computed over both. Only its two sums are used, hence the blank clientId.
  const { billed, collected } = computeFeeBook(
    [...data.fees, ...data.settled.fees].filter(isActive).map((fee) => ({ ...fee, clientId: '' })),
    [...data.payments, ...data.settled.payments].filter(isActive),
    options.today,
  );
  // Asks the summary's book for open money, whether due or not; the sentence for open fees then
  // speaks only of due dates.
  const isOpen = summary.feeBook.rows.some(({ openMinor }) => openMinor > 0);
  const emptyText = isOpen ? 'Açık alacakların vadesi geçmedi.' : noneOpen;
  return {
    ...commonFields('sozlesmeAlacak', data, summary, options, emptyText),
    billed: toFigureDto(billed),
    collected: toFigureDto(collected),
    contracts: data.contracts.map((contract) => ({
      contract,
      endedOn: endOf(contract),
      companyName: nameOf(data, contract.companyId),
    })),
    fees: data.fees.map((fee) => {
      // The end of the contract is sent only for a fee that falls due after it. With an end on
      // 2025-06-30, a fee due on 2025-07-15 carries that day, and one due on 2025-06-30 carries
      // null.
      const contract = contracts.get(fee.contractId);
      const endedOn = contract ? endOf(contract) : null;
      return {
        ...(booked.get(fee.id) ?? UNCOUNTED),
        fee,
        clientId: contract?.clientId ?? '',
        companyName: nameOf(data, fee.companyId),
        contractTitle: contract?.title ?? 'Sözleşme',
        contractEndedOn: endedOn && fee.dueOn > endedOn ? endedOn : null,
        payments: payments.get(fee.id) ?? [],
      };
    }),
    clients: activeClients(data),
  };
}
