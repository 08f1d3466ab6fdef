// What the bank screens name and choose from.

import type { Option } from '#kit/form/option-select.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { BANK_EDITOR_REASON, mayEditBanks } from '#shared/banka/kayit/rules.ts';
import { COLLATERAL_TYPE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { KNOWN_CURRENCIES } from '#shared/kur/currencies.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';

export const plainOptions = (values: readonly (string | number)[]): Option[] =>
  values.map((value) => ({ value: String(value), label: String(value) }));

export const CURRENCY_OPTIONS = plainOptions(KNOWN_CURRENCIES);

/**
 * Leaves out empty parts together with their separator: ('A', null, 'TRY') gives "A · TRY".
 */
export const joined = (...parts: (string | null | undefined)[]): string => parts.filter(Boolean).join(' · ');

/** Every bank, the archived ones too: old records still name them. */
export function useBankNames() {
  const query = useApiQuery('banks.list', { includeArchived: true });
  const banks = query.data ?? [];
  const names = new Map(banks.map((bank) => [bank.id, bank.shortName || bank.name]));
  // Until the banks have been read, or for an id not among them, the general word "Banka" stands
  // in; a missing id gives EMPTY_VALUE.
  const name = (id: string | null | undefined) => (id ? (names.get(id) ?? 'Banka') : EMPTY_VALUE);
  return { banks, name, query };
}

/**
 * Null means that the user may edit banks; a text is the reason to show on the disabled control.
 */
export function useBankEditorReason(): string | null {
  return mayEditBanks(usePermission().user?.role) ? null : BANK_EDITOR_REASON;
}

/**
 * The record form compares a field's kind with this list to decide whether its options come from
 * other records. A kind added here also needs an entry in the result of useLookupOptions, which
 * its return type enforces.
 */
export const LOOKUP_KINDS = ['bank', 'product', 'collateral', 'process', 'user'] as const;
export type LookupKind = (typeof LOOKUP_KINDS)[number];

/** The records that a company's form may refer to; only the kinds that it needs are read. */
export function useLookupOptions(
  companyId: string | undefined,
  needs: (kind: LookupKind) => boolean,
): Record<LookupKind, Option[]> {
  // Read whatever the form needs, since product labels also name their bank.
  const { banks, name } = useBankNames();
  const active = { companyId, status: 'aktif' } as const;
  // Hooks must run in the same order on each render, so an unneeded list is switched off instead
  // of skipped. Without a company none of the four is asked, the users included, although their
  // request names no company.
  const asked = (kind: LookupKind) => ({ enabled: Boolean(companyId) && needs(kind) });
  const products = useApiQuery('products.list', active, asked('product')).data ?? [];
  const collaterals = useApiQuery('collaterals.list', active, asked('collateral')).data ?? [];
  const processes = useApiQuery('bankProcesses.list', active, asked('process')).data ?? [];
  const users = useApiQuery('bankUsers.list', {}, asked('user')).data ?? [];
  // Kinds that were not asked for come out as empty lists. Just active banks are offered; a
  // record's earlier choice that is missing here is added back by the form.
  return {
    bank: banks.filter(({ status }) => status === 'aktif').map(({ id }) => ({ value: id, label: name(id) })),
    product: products.map((one) => ({
      value: one.id,
      label: joined(name(one.bankId), one.productType, one.contractNo, one.currency),
    })),
    collateral: collaterals.map((one) => ({
      value: one.id,
      label: joined(COLLATERAL_TYPE_LABELS[one.collateralType], one.documentNo, one.currency),
    })),
    process: processes.map(({ id, subject }) => ({ value: id, label: subject })),
    user: users.map(({ id, displayName }) => ({ value: id, label: displayName })),
  };
}

/** The column that names a row's bank. */
export function useBankColumn<
  Row extends { bankId: string | null; bankNameText?: string | null },
>(): DataColumn<Row> {
  // A row without a bank id falls back to the bank name written on the row itself, if it has one.
  const { name } = useBankNames();
  return columnsOf<Row>().text('Banka', (row) => (row.bankId ? name(row.bankId) : row.bankNameText), {
    givesWay: false,
  });
}
