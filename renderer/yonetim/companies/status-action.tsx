/*
 * Changes a company's status after asking for a reason, with one dialog serving four kinds of
 * change. The kind picks the texts from STATUS_TEXTS and, in `run`, the call to make. The closing
 * day is the only extra input; it is kept here beside the dialog and emptied for each new
 * question.
 */
import { type ReactNode, useState } from 'react';
import { DateField } from '#kit/fields/typed-fields.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { useApiMutation } from '../../app/api/hooks.ts';

type Kind = 'kapat' | 'etkinlestir' | 'arsivle' | 'arsivden';

export interface StatusAction {
  kind: Kind;
  company: Company;
}

interface StatusTexts {
  title: string;
  description(name: string): string;
  confirm: string;
  success: string;
}

/**
 * Typed by Kind, so a new kind can't be added without its texts. The descriptions are functions
 * because they name the company.
 */
export const STATUS_TEXTS: Readonly<Record<Kind, StatusTexts>> = {
  kapat: {
    title: 'Şirketi kapat',
    description: (name) =>
      `${name} kapatılacak. Kapalı şirkette yeni kayıt girilmez ve kayıtlar değiştirilmez; raporlar ve analizler okunmaya devam eder. Şirket seçicilerde "Kapalı" durumuyla görünür. Açık kredileri, çekleri ve senetleri bütün şirketlerin toplamlarında kalır: başka bir şirkete geçtilerse önce kredileri kapatın, çek ve senetleri arşive alın.`,
    confirm: 'Kapat',
    success: 'Şirket kapatıldı; yeni kayıt girilemez.',
  },
  etkinlestir: {
    title: 'Şirketi etkinleştir',
    description: (name) => `${name} yeniden etkin olacak; yeni kayıt girilebilir.`,
    confirm: 'Etkinleştir',
    success: 'Şirket yeniden etkinleştirildi.',
  },
  arsivle: {
    title: 'Şirketi arşive al',
    description: (name) =>
      `${name} arşive alınacak. Kayıtları silinmez; arşivdeki şirket seçicilerde görünmez.`,
    confirm: 'Arşive al',
    success: 'Şirket arşive alındı.',
  },
  arsivden: {
    title: 'Şirketi arşivden çıkar',
    description: (name) => `${name} arşivden çıkarılıp yeniden etkin olacak ve seçicilerde görünecek.`,
    confirm: 'Arşivden çıkar',
    success: 'Şirket arşivden çıkarıldı. Şirket yeniden açık; kayıt girilebilir.',
  },
};

/** Asks for the reason of a status change and makes it. */
export function useStatusAction(): { ask(action: StatusAction): void; dialog: ReactNode } {
  // Serves both closing and reopening, while archiving and restoring have calls of their own.
  const setStatus = useApiMutation('companies.setStatus');
  const [lastDay, setLastDay] = useState('');
  const archive = useApiMutation('companies.archive');
  const restore = useApiMutation('companies.restore');

  // The version travels with every change, taken from the company as it was when the question was
  // asked. The switch has no default, as each Kind has its case.
  const run = ({ kind, company: { id, version } }: StatusAction, reason: string) => {
    const change = { id, version, reason };
    switch (kind) {
      case 'kapat':
        // An untouched date field is an empty text and is sent as null, the case in which the hint
        // promises that yesterday counts.
        return setStatus.mutateAsync({ ...change, status: 'kapali', lastDay: lastDay || null });
      case 'etkinlestir':
        // Reopening sends null for the last day, whatever the state holds.
        return setStatus.mutateAsync({ ...change, status: 'aktif', lastDay: null });
      case 'arsivle':
        return archive.mutateAsync(change);
      case 'arsivden':
        return restore.mutateAsync(change);
    }
  };
  const { ask, dialog } = useReasonAction<StatusAction>({
    title: ({ kind }) => STATUS_TEXTS[kind].title,
    description: ({ kind, company }) => STATUS_TEXTS[kind].description(company.name),
    // Gives false for the other three kinds, so their dialog asks for the reason without a date.
    fields: ({ kind }) =>
      kind === 'kapat' && (
        <DateField
          label="Şirketin son günü"
          hint="Tasfiyenin bittiği, birleşmenin tescil edildiği ya da işin bırakıldığı gün. Boş bırakırsanız dün sayılır."
          value={lastDay}
          onChange={setLastDay}
        />
      ),
    confirmLabel: ({ kind }) => STATUS_TEXTS[kind].confirm,
    success: ({ kind }) => STATUS_TEXTS[kind].success,
    run,
  });
  // Without the reset, a day typed for one company and then cancelled would still stand in the
  // field when the next one is closed. This version of `ask` is therefore the one handed out.
  const askAnew = (action: StatusAction) => {
    setLastDay('');
    ask(action);
  };
  return { ask: askAnew, dialog };
}

/** Why a company can't be closed or opened now. */
export const statusToggleReason = (company: Company, editReason: string | null): string | null =>
  editReason ?? (company.status === 'arsiv' ? 'Şirket arşivde; önce arşivden çıkarın.' : null);
