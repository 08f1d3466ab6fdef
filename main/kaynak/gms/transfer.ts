/*
 * Stores the years read from a backup as company cards, periods, file sources and trial balances.
 * The items are written one by one in their order, and each sees what the earlier ones left in the
 * database and in the shared set of reachable company ids. Within a year the order matters:
 * obstacles first, then card, period and source, and only then the books. A year that is refused
 * becomes a result with a message, so the remaining years still get their turn.
 */
import type { GmsTransfer, GmsTransferResult } from '#shared/contracts/kaynak/gms-yedek.ts';
import { companiesCreate } from '#shared/contracts/sirket/companies.ts';
import { suggestCompanyCode, takenCodes } from '#shared/kaynak/company-code.ts';
import { bosKunye } from '#shared/kaynak/kunye/kunye.ts';
import { defteriyle, sirketTuru } from '#shared/kaynak/kunye/sirket-karti.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { FULL_YEAR_MONTHS, formatPeriod } from '#shared/sirket/periods/periods.ts';
import { formatDate } from '#shared/text/dates.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { dataSources } from '../../db/schema/index.ts';
import type { DataSourceRow } from '../../db/stores/kaynak/data-sources.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { findPeriodOfDays } from '../../db/stores/sirket/periods.ts';
import { companyIdsEvenArchived, type HandlerContext } from '../../router/context.ts';
import { createCompany } from '../../sirket/companies/service.ts';
import { saveStatus } from '../../sirket/companies/status.ts';
import { createPeriod } from '../../sirket/periods/service.ts';
import { type ProgramFirm, sourceNameFor, sourceOfFirm } from '../sources/firm.ts';
import { optionsOf, sourceDto, withOptions } from '../sources/source.ts';
import { changesSince, newerBooksStand, writeSync, writeUnchanged } from '../sync/write.ts';
import { balanceStands, companiesByTaxNo, fileSourcesOf } from './matching.ts';
import { obstacleOf } from './obstacle.ts';
import type { ReadTransfer, ReadYear, TransferOrder } from './read.ts';

const NOTE = 'GMS.NET yedeğinden aktarım';

/**
 * Archived cards count when a free code is sought, so their codes are not proposed again. The
 * title is cut to 200 characters for the name, and uyari goes back to the caller because the card
 * itself does not carry it.
 */
function openCard(ctx: HandlerContext, { unvan, kimlikNo, kimlikTuru, defterTuru }: ReadYear) {
  const code = suggestCompanyCode(unvan, takenCodes(listCompanies(ctx.db, { includeArchived: true })));
  const { kunye, uyari } = defteriyle(bosKunye({ unvan, kimlikNo, kimlikTuru }), defterTuru);
  const card = companiesCreate.input.parse({
    code,
    name: unvan.slice(0, 200),
    taxNo: kimlikNo,
    companyType: sirketTuru(kunye),
    bookType: kunye.defterTuru ?? undefined,
    note: NOTE,
  });
  return { company: createCompany(card, ctx), uyari };
}

/**
 * The year is the one in which the days begin: a start of 2023-07-01 gives 2023, even if the
 * period ends in 2024.
 */
function openPeriod(ctx: HandlerContext, companyId: string, { days }: ReadYear) {
  const year = Number(days.startDate.slice(0, 4));
  return createPeriod({ companyId, year, interimMonths: FULL_YEAR_MONTHS, label: null, ...days }, ctx);
}

/**
 * A source that already names its firm is returned untouched. A known source without one gets only
 * its options rewritten, under its current version, and a company with no matching source gets a
 * new row.
 */
function fileSource(ctx: HandlerContext, companyId: string, firma: ProgramFirm): DataSourceRow {
  const sources = fileSourcesOf(ctx.db, companyId);
  const known = sourceOfFirm(sources, firma);
  if (known && optionsOf(known).firma) return known;
  const optionsJson = withOptions(known ?? { optionsJson: '{}' }, { firma });
  return saveWithHistory(
    dataSources,
    known
      ? { id: known.id, version: known.version, optionsJson }
      : {
          companyId,
          name: sourceNameFor('GMS.NET yedeği', firma, sources),
          program: 'gms',
          kind: 'dosya',
          accessMode: 'yedek_yerel',
          host: 'Yedek dosyası',
          auth: 'windows',
          status: 'hazir',
          optionsJson,
        },
    ctx.repo,
    NOTE,
  );
}

export function writeTransfer(order: TransferOrder, caller: HandlerContext, read: ReadTransfer): GmsTransfer {
  // The user reaches a company that he opens here from that moment on.
  const ids = new Set(caller.scope.ids);
  // One set backs both the scope and the access check, so an id added in write opens both at once.
  // It is a copy, so the caller's own scope does not grow.
  const ctx = {
    ...caller,
    scope: { all: caller.scope.all, ids },
    // The set is asked first; the caller's check would not know a company opened during this
    // transfer.
    assertCompanyAccess: (id: string) => ids.has(id) || caller.assertCompanyAccess(id),
  };
  const taken = read.yedekTarihi ? formatDate(read.yedekTarihi.slice(0, 10)) : 'yedek tarihi bilinmiyor';
  const sources = new Map<string, DataSourceRow>();
  const olusturulanSirketler: string[] = [];
  let olusturulanDonem = 0;

  function write(year: ReadYear): Pick<GmsTransferResult, 'durum' | 'mesaj'> & Partial<GmsTransferResult> {
    // Looked up anew for each year. If 2022 and 2023 of a firm without a card are chosen, the
    // first opens the card and the second must find it instead of opening another.
    const known = companiesByTaxNo(ctx.db, companyIdsEvenArchived(ctx)).get(year.kimlikNo);
    const obstacle = obstacleOf(ctx, order, year, known);
    if (obstacle) return { durum: 'hata', mesaj: obstacle };
    const present = known && findPeriodOfDays(ctx.db, known.id, year.days);
    if (known?.status === 'arsiv') {
      // A card for which nothing is written stays in the archive.
      const sourceId = sourceOfFirm(fileSourcesOf(ctx.db, known.id), year.firma)?.id;
      // Asked before the status changes, because returning a refusal does not undo a write.
      // Without a matching period there is nothing to compare, and sourceId may still be undefined
      // here.
      const newer =
        present &&
        newerBooksStand(ctx.db, { companyId: known.id, periodId: present.id, sourceId }, year.books);
      if (newer) return { durum: 'hata', mesaj: newer };
      saveStatus(ctx, known, { version: known.version, status: 'aktif', reason: NOTE });
    }
    const { company, uyari } = known ? { company: known, uyari: null } : openCard(ctx, year);
    ids.add(company.id);
    if (!known) olusturulanSirketler.push(company.name);
    if (!present) olusturulanDonem++;
    const period = present ?? openPeriod(ctx, company.id, year);
    const source = fileSource(ctx, company.id, year.firma);
    // Keyed by id, so a firm with several transferred years appears once in the answer.
    sources.set(source.id, source);
    const run = { source, period, startedAt: ctx.now, triggeredBy: 'elle', profileVerified: false } as const;
    // Equal books alone are not enough: if their trial balance no longer stands, the year goes on
    // and gets a new one.
    if (!changesSince(ctx.db, run, year.books).length && balanceStands(ctx.db, source.id, period.id)) {
      writeUnchanged(ctx, run, year.books);
      return {
        durum: 'degismedi',
        mesaj: 'Bu yıl aynı fişlerle daha önce aktarılmış; yeni mizan üretilmedi.',
      };
    }
    // This covers the cards that skipped the archive branch, and it now asks with the source that
    // the books will be written under.
    const newer = newerBooksStand(
      ctx.db,
      { companyId: company.id, periodId: period.id, sourceId: source.id },
      year.books,
    );
    if (newer) return { durum: 'hata', mesaj: newer };
    const label = [KAYNAK_PROGRAM_LABELS.gms, `Yedek: ${read.fileName}`, taken, formatPeriod(period)].join(
      ' · ',
    );
    const { sync, trialBalanceId, warnings } = writeSync(ctx, run, year.books, label);
    return {
      durum: 'aktarildi',
      mesaj: sync.message ?? '',
      mizanId: trialBalanceId,
      uyarilar: [...(uyari ? [uyari] : []), ...warnings],
    };
  }

  const sonuclar = read.items.map((item): GmsTransferResult => {
    const { firmaKey, yil, unvan } = item;
    const outcome = 'hata' in item ? { durum: 'hata' as const, mesaj: item.hata } : write(item);
    // The defaults come first so that the outcome can override them: a refusal keeps the empty
    // warnings and null mizanId, a written year replaces both.
    return { firmaKey, yil, unvan, uyarilar: [], mizanId: null, analiz: null, ...outcome };
  });
  const aktarilan = sonuclar.filter(({ durum }) => durum === 'aktarildi').length;
  // secilen counts refused and unchanged years too: of three items with one written, one unchanged
  // and one refused, secilen is 3 and aktarilan 1.
  const after = { dosya: read.fileName, secilen: sonuclar.length, aktarilan, olusturulanDonem };
  ctx.audit({ entityTable: 'data_sources', entityId: 'gms-yedek', after });
  return {
    sonuclar,
    sources: [...sources.values()].map((source) => sourceDto(ctx.db, source)),
    olusturulanSirketler,
    olusturulanDonem,
  };
}
