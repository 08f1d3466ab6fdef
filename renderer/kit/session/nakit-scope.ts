/*
 * Gives screens the selected company in the forms they need, and the banks, accounts and users to
 * choose from. `useNakitScope` derives everything from the app context and keeps the same object
 * until the selection or the company list changes. `useNakitLookups` queries its lists and adds
 * helpers that name and offer banks.
 */
import { useMemo } from 'react';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ALL_COMPANIES, useAppContext } from '../../app/context/app-context.ts';
import type { Option } from '../form/option-select.tsx';

export interface NakitScope {
  /** None while all companies are selected. */
  companyId: string | undefined;
  allCompanies: boolean;
  companyName(id: string | null | undefined): string;
  /** Why no record can be added. */
  createReason: string | null;
  companyLabel: string;
  /** Names the company in a report's parameters. */
  reportParams: { sirket: string | null };
}

export function useNakitScope(): NakitScope {
  const { companyId: selected, companies } = useAppContext();
  return useMemo(() => {
    // The marker for all companies becomes undefined here, and the fields below are derived from
    // that.
    const companyId = selected === ALL_COMPANIES ? undefined : selected;
    const names = new Map(companies.map(({ id, code, name }) => [id, `${code} · ${name}`]));
    // No id reads as all companies; an id that isn't in the list gets the plain word 'Şirket'.
    const companyName = (id: string | null | undefined) =>
      id ? (names.get(id) ?? 'Şirket') : 'Tüm şirketler';
    return {
      companyId,
      allCompanies: !companyId,
      companyName,
      createReason: companyId ? null : 'Kayıt eklemek için üst çubuktan bir şirket seçin.',
      companyLabel: companyName(companyId),
      reportParams: { sirket: companyId ?? null },
    };
  }, [selected, companies]);
}

/**
 * One minute, passed to the query as its `staleTime`.
 */
const LOOKUPS_FRESH_MS = 60_000;

export function useNakitLookups() {
  const { data, isPending } = useApiQuery('nakitLookups.get', {}, { staleTime: LOOKUPS_FRESH_MS });
  // Until there is data the lists are empty, so callers can go through them at once.
  const { banks = [], accounts = [], users = [] } = data ?? {};
  const bankName = (id: string | null | undefined) => {
    const bank = banks.find((known) => known.id === id);
    // `||` also passes over an empty short name. An unknown id reads 'Banka', a missing one the
    // empty value.
    return id ? bank?.shortName || bank?.name || 'Banka' : EMPTY_VALUE;
  };
  /** The active banks, and the one that a record already has. */
  const bankOptions = (keptId?: string | null): Option[] =>
    banks
      .filter(({ id, status }) => status === 'aktif' || id === keptId)
      .map(({ id }) => ({ value: id, label: bankName(id) }));
  return { banks, accounts, users, bankName, bankOptions, loading: isPending };
}
