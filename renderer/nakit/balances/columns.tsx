/*
 * Describes the columns of the two balance tables. Both start with the same place and date, then
 * part ways: the accounts table reads computed figures, the records table reads stored amounts in
 * minor units.
 */
import type { DataColumn } from '#kit/table/columns.ts';
import type { BalanceRecord, BalanceView } from '#shared/contracts/nakit/balances.ts';
import { BALANCE_SOURCE_LABELS } from '#shared/nakit/records/statuses.ts';
import { archiveColumn } from '../common/archiving.tsx';
import {
  badgeColumn,
  currencyOfRow,
  dateColumn,
  figureColumn,
  makingRoom,
  minorColumn,
  textColumn,
} from '../common/columns.tsx';

/**
 * Empty parts drop out before the join: 'Banka A' with 'Vadesiz' gives 'Banka A · Vadesiz', a bank
 * alone gives its name, and neither gives 'Kasa'.
 */
const placeText = ({ bankName, accountLabel }: BalanceView | BalanceRecord) =>
  [bankName, accountLabel].filter(Boolean).join(' · ') || 'Kasa';

/**
 * A function rather than a constant, so that each table gets the columns typed for its own row.
 */
const commonColumns = <Row extends BalanceView | BalanceRecord>(): DataColumn<Row>[] => [
  textColumn<Row>('hesap', 'Hesap', placeText),
  dateColumn('tarih', 'Tarih', ({ balanceDate }) => balanceDate),
];

export const ACCOUNT_COLUMNS: readonly DataColumn<BalanceView>[] = [
  ...commonColumns<BalanceView>(),
  // What is free and what is blocked tell the total, too.
  makingRoom(figureColumn<BalanceView>('toplam', 'Toplam', ({ total }) => total, currencyOfRow)),
  figureColumn<BalanceView>('bloke', 'Bloke', ({ blocked }) => blocked, currencyOfRow),
  figureColumn<BalanceView>('serbest', 'Serbest', ({ free }) => free, currencyOfRow),
  textColumn('kaynak', 'Kaynak', ({ source }) => BALANCE_SOURCE_LABELS[source]),
  badgeColumn('Durum', ({ invalid, stale, ageDays }) => {
    // Tested before age: a row that is both invalid and stale shows only this badge.
    if (invalid) return { label: 'Bloke fazla', tone: 'danger' };
    // A stale row with `ageDays` 12 reads '12 günlük'.
    return stale
      ? { label: `${ageDays} günlük`, tone: 'warning', description: 'Bu bakiyeyle tahmin yapılmaz.' }
      : { label: 'Güncel', tone: 'success' };
  }),
];

/**
 * Ends with the archive badge, which the accounts table lacks: its `Durum` column tells of age and
 * validity instead.
 */
export const BALANCE_RECORD_COLUMNS: readonly DataColumn<BalanceRecord>[] = [
  ...commonColumns<BalanceRecord>(),
  makingRoom(minorColumn('toplam', 'Toplam', ({ totalMinor }) => totalMinor)),
  minorColumn('bloke', 'Bloke', ({ blockedMinor }) => blockedMinor),
  minorColumn('serbest', 'Serbest', ({ freeMinor }) => freeMinor),
  textColumn('kaynak', 'Kaynak', ({ source }) => BALANCE_SOURCE_LABELS[source]),
  textColumn('not', 'Not', ({ note }) => note),
  archiveColumn(),
];
