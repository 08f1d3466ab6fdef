/*
 * Decides whether a company's card can be updated from a source, and opens the window for it.
 * `ask` first fetches the company's sources and keeps those with a readable firm card; only then
 * is the window's state set.
 */
import { useState } from 'react';
import { notifyError } from '#kit/messages/toasts.ts';
import type { CompanyDeletability } from '#shared/contracts/sirket/archiving.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { call } from '../../../app/api/call.ts';
import { KaynaktanGuncellePenceresi } from './kaynaktan-guncelle-penceresi.tsx';

export function sourceUpdateReason(
  deletability: CompanyDeletability | undefined,
  permissionReason: string | null,
): string | null {
  // The permission comes first, since a user who may not edit gains nothing from the other hints.
  // An undefined deletability means the check hasn't answered yet, which is not the same as a
  // count of 0.
  if (permissionReason) return permissionReason;
  if (!deletability) return 'Şirketin bağlantıları denetleniyor; birazdan yeniden deneyin.';
  return deletability.programSourceCount
    ? null
    : 'Bu şirketin muhasebe programı bağlantısı (Zirve veya GMS.NET) yok; önce Veri > Kaynaklar ekranından bağlantı ekleyin.';
}

/** Opens the update of a company's card, with those of its sources that have a firm card. */
export function useSourceUpdate() {
  const [opened, setOpened] = useState<{
    company: Company;
    sources: { value: string; label: string }[];
  } | null>(null);
  async function open(company: Company) {
    const all = await call('kaynak.liste', { companyId: company.id });
    // Both conditions must hold: a 'gms' source of kind 'dosya' is left out, while one of kind
    // 'sql' stays.
    const sources = all
      .filter(({ program, kind }) => kind === 'sql' && (program === 'zirve' || program === 'gms'))
      .map(({ id, name }) => ({ value: id, label: name }));
    setOpened({ company, sources });
  }
  return {
    // Callers get no promise. If the list can't be fetched, the error becomes a toast and the
    // window doesn't open. Closing sets the state to null and unmounts the window, so the next
    // opening starts without old ticks or previews.
    ask: (company: Company) => void open(company).catch(notifyError),
    window: opened && <KaynaktanGuncellePenceresi {...opened} open onOpenChange={() => setOpened(null)} />,
  };
}
