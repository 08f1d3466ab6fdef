/*
 * Works out the full state of one file from its stored rows: position, sales, limits, parameters,
 * counts and an overall state. durumSteps reads the parameters once and hands the same set to each
 * calculation, so that all figures rest on the same ledger. It is a generator that pauses between
 * parts of the work; buildDurum runs it through in one go. Sales are assessed in full before a
 * page is cut from them, because the counts and the overall state must not depend on what is
 * shown.
 */
import type { DosyaDurumu } from '#shared/contracts/tesvik/doviz/file-state.ts';
import { atOnce, type Steps } from '#shared/data/steps.ts';
import { minorToLira } from '#shared/money/minor.ts';
import { DD_SATIS_SAYFASI, isDuzeltilebilir } from '#shared/parametre/doviz/islem-turleri.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { belirleDurum, DD_DOSYA_DURUMU_ADLARI } from '#shared/tesvik/doviz/dosya-durumu.ts';
import { hesaplaPozisyon } from '#shared/tesvik/doviz/pozisyon.ts';
import { toCappedFigureDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listBanks } from '../../db/stores/banka/banks.ts';
import type { DdFileRow } from '../../db/stores/tesvik/doviz/files.ts';
import { listDdLimitEntries } from '../../db/stores/tesvik/doviz/limit-entries.ts';
import { listDdPositionItems } from '../../db/stores/tesvik/doviz/position-items.ts';
import { listDdTransactions } from '../../db/stores/tesvik/doviz/transactions.ts';
import { limitDto, paramDto, parameterStatuses, toDosyaDto, toKalemDto, toLimitKaydiDto } from './dto.ts';
import { ddParametreleri, kalemGirdileri, kaynakEtiketi, limitOkuyucu } from './inputs.ts';
import { type AssessedSale, assessSales, islemDto, standingOf } from './transaction-view.ts';

/**
 * Archived banks are included so that an older sale or limit entry still finds the name of its
 * bank.
 */
export const bankNames = (db: Db): Map<string, string> =>
  new Map(listBanks(db, { includeArchived: true }).map(({ id, name }) => [id, name]));

/** The Ek-C position of the file, with each item's value. */
export function buildPosition(db: Db, file: DdFileRow, parameters: ParameterSet, includeArchived = false) {
  const rows = listDdPositionItems(db, file.id, includeArchived);
  // Archived rows may be listed but must not enter the ratio, whatever the caller asked to see.
  const active = rows.filter(({ status }) => status === 'aktif');
  // Net sales and total assets go in with their labels and sources, converted from stored minor
  // units to lira. The confirmation that there are no items travels separately, since an empty
  // list alone doesn't tell whether somebody confirmed it.
  const position = hesaplaPozisyon(
    {
      kalemler: kalemGirdileri(active),
      formTarihi: file.formDate,
      netSatis: {
        etiket: 'Net satış hasılatı',
        kaynak: kaynakEtiketi(file.netSalesSource, file.netSalesSourceNote),
        tutar: minorToLira(file.netSalesMinor),
      },
      aktifToplami: {
        etiket: file.denominatorLabel,
        kaynak: kaynakEtiketi(file.denominatorSource, file.denominatorSourceNote),
        tutar: minorToLira(file.denominatorMinor),
      },
      kalemYokOnayi: file.noItemsConfirmed,
    },
    parameters,
  );
  // Brings the values back to the rows by id, because the calculator saw only the active ones.
  // With an active item A and an archived B, A gets its value and B null.
  const values = new Map(position.kalemler.map(({ id, tlKarsiligi }) => [id, tlKarsiligi]));
  return {
    items: rows.map((row) => toKalemDto(row, values.get(row.id) ?? null)),
    total: toCappedFigureDto(position.pay),
    denominator: toFigureDto(position.payda),
    ratio: toFigureDto(position.oran),
    threshold: toFigureDto(position.esik),
    eligibility: position.uygunluk,
    reasons: position.nedenler,
    parameters: position.parametreler.map(paramDto),
  };
}

/**
 * These options change what is listed. The page in particular leaves the counts and the overall
 * state untouched.
 */
export interface DurumSecenekleri {
  /** Also lists archived items, sales and limit entries; they never count. */
  includeArchived?: boolean;
  /** The sales that are listed; without it all of them. */
  page?: { sales: 'tumu' | 'basvuru'; offset: number };
}

/** A sale for which something is to be done before the bank can pay. */
const isOpenWork = (sale: AssessedSale) =>
  isDuzeltilebilir(sale.row.state) || standingOf(sale).missingDocuments > 0;

const totalOf = (standings: readonly ReturnType<typeof standingOf>[]) => {
  // The key type limits this to fields that a standing has. Without any sales the sum is 0.
  const sum = (field: keyof ReturnType<typeof standingOf>) =>
    standings.reduce((total, standing) => total + standing[field], 0);
  return {
    missingCalculations: sum('missingCalculations'),
    conditionViolations: sum('conditionViolations'),
    missingDocuments: sum('missingDocuments'),
    overdueDocuments: sum('overdueDocuments'),
    overduePayments: sum('overduePayments'),
  };
};

/** Everything that one file shows, computed afresh from its rows. */
export function* durumSteps(
  db: Db,
  file: DdFileRow,
  today: string,
  { includeArchived = false, page }: DurumSecenekleri = {},
): Steps<DosyaDurumu> {
  const parameters = ddParametreleri(db);
  // One reader serves today's limits and all sales of the file, so sales in the same period share
  // its results.
  const limitsOn = limitOkuyucu(db, file.companyId, today, parameters);
  const limits = limitsOn(today);
  // Lets the caller do other work before the longer part begins; assessSales passes on pauses of
  // its own through yield*.
  yield;
  const names = bankNames(db);
  const position = buildPosition(db, file, parameters, includeArchived);
  const sales = yield* assessSales(db, listDdTransactions(db, file.id, includeArchived), {
    today,
    parameters,
    limitsOn,
    formDate: file.formDate,
    bankNames: names,
    includeArchived,
  });
  const active = sales.filter(({ row }) => row.status === 'aktif');
  // Only the kinds of active sales make a parameter needed. An archived sale doesn't bring its
  // parameters into the missing ones.
  const parameterStatus = parameterStatuses(parameters, today, new Set(active.map(({ row }) => row.kind)));
  // Sums over all assessed sales and not just the shown page. A missing parameter counts only if
  // it is needed, an unverified one in any case.
  const counts = {
    ...totalOf(sales.map(standingOf)),
    missingParameters: parameterStatus.filter(({ needed, durum }) => needed && durum === 'yok').length,
    unverifiedParameters: parameterStatus.filter(({ durum }) => durum === 'dogrulanmali').length,
  };
  // Both limits must pass each test. If one is "yok" and the other current, a confirmation is
  // lacking but none is out of date; if one is "eski", it is the other way round.
  const state = belirleDurum({
    uygunluk: position.eligibility,
    hesapEksikSayisi: counts.missingCalculations,
    kosulIhlaliSayisi: counts.conditionViolations,
    eksikBelgeSayisi: counts.missingDocuments,
    limitTeyidiVar: limits.every(({ teyitGuncel }) => teyitGuncel !== 'yok'),
    // Where the ledger names no term, a confirmation of this period counts as fresh.
    limitTeyidiGuncel: limits.every(({ teyitGuncel }) => teyitGuncel !== 'eski'),
  });
  // Filtering comes before cutting, so an offset counts within the filtered list.
  const listed = page?.sales === 'basvuru' ? sales.filter(isOpenWork) : sales;
  // With 60 listed sales and a page size of 25, an offset of 50 shows the last 10, and one past
  // the end shows none.
  const shown = page ? listed.slice(page.offset, page.offset + DD_SATIS_SAYFASI) : listed;
  // transactionTotal is the length before the cut, which a pager needs. The limit entries are
  // those of this file, while the limits take in all files of the company.
  return {
    file: toDosyaDto(file),
    position,
    transactions: shown.map((sale) => islemDto(sale, names)),
    transactionTotal: listed.length,
    limitEntries: listDdLimitEntries(db, file.id, includeArchived).map((row) => toLimitKaydiDto(row, names)),
    limits: limits.map(limitDto),
    parameterStatus,
    state,
    stateLabel: DD_DOSYA_DURUMU_ADLARI[state],
    counts,
  };
}

/** For a caller that can't wait. */
export const buildDurum = (db: Db, file: DdFileRow, today: string): DosyaDurumu =>
  atOnce(durumSteps(db, file, today));
