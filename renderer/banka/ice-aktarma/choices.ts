import { useState } from 'react';
import { usePickedFile } from '#kit/steps/use-picked-file.ts';
import { call } from '#renderer/app/api/call.ts';
import type { Mapping } from '#shared/banka/liste/mapping.ts';
import type { ImportKind } from '#shared/banka/liste/vocabulary.ts';
import type { BankImportSession } from '#shared/contracts/banka/imports.ts';
import { isIsoDate, localDateIso } from '#shared/dates/iso-date.ts';

export interface WizardProps {
  companyId: string;
  onDone(): void;
}

interface Choices {
  sheet: string;
  mapping: Mapping;
  bankAssignments: Readonly<Record<string, string>>;
  excluded: string[];
  /** Lines of a limit list that replace the amounts of a newer report. */
  takenOlder: string[];
}

export const STEP = { file: 0, settings: 1, preview: 2, check: 3 } as const;

const choicesFor = (session: BankImportSession | null, sheet = session?.suggestedSheet ?? ''): Choices => ({
  sheet,
  mapping: session?.sheets.find(({ name }) => name === sheet)?.mapping ?? {},
  bankAssignments: {},
  excluded: [],
  takenOlder: [],
});

/** The picked list and what the user has chosen for it; another file or sheet starts from its own suggestions. */
export function useImportSession(kind: ImportKind, companyId: string) {
  const { session, picking, pick } = usePickedFile<BankImportSession>(
    () => call('bankImport.open', { kind }),
    (token) => call('bankImport.close', { token }),
  );
  const [step, setStep] = useState<number>(STEP.file);
  const [choices, setChoices] = useState(choicesFor(null));
  const [asOf, setAsOf] = useState(localDateIso(new Date()));
  const choose = (change: Partial<Choices>) => setChoices((last) => ({ ...last, ...change }));
  return {
    session,
    picking,
    step,
    setStep,
    choose,
    setAsOf,
    input: { ...choices, companyId, token: session?.token ?? '', asOf },
    /** The last step asks for none: its file is gone as soon as it is applied. */
    previewOptions: {
      enabled: step === STEP.preview || step === STEP.check,
      keepsLast: true,
    },
    pick: () => pick().then((picked) => picked && setChoices(choicesFor(picked))),
    chooseSheet: (name: string) => setChoices(choicesFor(session, name)),
    include: (key: string, included: boolean) =>
      choose({
        excluded: included ? choices.excluded.filter((one) => one !== key) : [...choices.excluded, key],
      }),
  };
}
export type ListImport = ReturnType<typeof useImportSession>;

export function asOfReason({ input: { asOf } }: ListImport, label: string): string | false {
  if (!isIsoDate(asOf)) return `${label}ni girin.`;
  return asOf > localDateIso(new Date()) && `${label} bugünden sonra olamaz.`;
}
