/*
 * Lets the user decide, for each picked backup, whether to add it and to which company, year and
 * program it belongs. The choices live with the parent, keyed by session token; a change in a row
 * goes up through onChange as a new choices object and comes back down as props. Warnings about a
 * former company or a newer backup inform the user but do not block the selection.
 */
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { DefterTuruAlani } from '../defter-turu-alani.tsx';
import { NEW_COMPANY } from '../sunucu/target.ts';
import { kartDefteriSorulurMu } from '../yeni-kart.ts';
import {
  type BackupChoice,
  type BackupChoices,
  formerCompanyOf,
  type KnownCompany,
  newerBackup,
  type PickedBackup,
} from './backup-flow.ts';
import { PickedFile, ProgramField } from './picked-file.tsx';

/** Books are kept for ten years; a few more are offered. */
const YEARS_OFFERED = 16;

interface Props {
  picks: readonly PickedBackup[];
  companies: readonly KnownCompany[];
  /** Also those that are no longer in use. */
  cards: Parameters<typeof formerCompanyOf>[1];
  /**
   * Keyed by the token of the backup's session, not by file name, so two files with the same name
   * keep separate choices.
   */
  choices: BackupChoices;
  onChange(choices: BackupChoices): void;
  /** Why the user can't open a company. */
  createReason: string | null;
}

/** Which company and year each backup is of. */
export const YedekEslemesi = ({ picks, choices, cards, onChange, ...rest }: Props) => (
  <ul aria-label="Yedeklerin şirketleri" className="grid gap-3">
    {picks.map((pick) => {
      const { session } = pick;
      const former = formerCompanyOf(pick, cards);
      const newer = newerBackup(pick, picks);
      const choice = choices[session.token];
      // A pick whose choice has not been set up has nothing to edit, so its row is left out.
      if (!choice) return null;
      // Merges one changed field into this backup's choice and leaves the other backups' choices
      // as they are. It builds on the choices of this render, so two calls in one handler would
      // lose the first; pass several fields in one part instead.
      const change = (part: Partial<BackupChoice>) =>
        onChange({ ...choices, [session.token]: { ...choice, ...part } });
      return (
        <li key={session.token} className="grid gap-2 rounded-md border p-3">
          <CheckField
            label={session.fileName}
            checked={choice.selected}
            disabled={!session.format.supported}
            onChange={(selected) => change({ selected })}
          />
          <PickedFile session={session} />
          {former && <p className="text-sm text-warning">{former}</p>}
          {newer && (
            <p className="text-sm text-warning">
              Aynı firma-yılın daha yeni yedeği de listede: {newer.session.fileName}. İkisi birden eklenirse o
              yılın iki kaynağı olur.
            </p>
          )}
          {choice.selected && <ChoiceFields choice={choice} change={change} {...rest} />}
        </li>
      );
    })}
  </ul>
);

interface FieldProps extends Pick<Props, 'companies' | 'createReason'> {
  choice: BackupChoice;
  change(part: Partial<BackupChoice>): void;
}

/**
 * The name, code and book type belong to a company about to be opened, so they appear for
 * NEW_COMPANY; createReason is likewise an error in that case alone. The empty year option turns
 * into 0 through Number and is stored as null, meaning unknown.
 */
function ChoiceFields({ choice, change, companies, createReason }: FieldProps) {
  const isNew = choice.companyId === NEW_COMPANY;
  // Starts at next year and counts down: in 2025 this gives 2026 to 2011.
  const recent = Array.from({ length: YEARS_OFFERED }, (_, back) => new Date().getFullYear() + 1 - back);
  // A year outside the range is appended, as the select would otherwise have no option for the
  // current value; 2005 would follow 2011. An unknown year becomes an empty array, which flat
  // removes, and the Set drops a year that is already offered.
  const years = [...new Set([...recent, choice.year ?? []].flat())].map(String);
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(12rem,1fr))] gap-3">
      <SelectField
        label="Şirket"
        error={isNew ? createReason : null}
        value={choice.companyId}
        onChange={(companyId) => change({ companyId })}
        options={[
          { value: NEW_COMPANY, label: 'Yeni şirket aç' },
          ...companies.map(({ id, name }) => ({ value: id, label: name })),
        ]}
      />
      {isNew && (
        <>
          <TextField
            label="Şirket unvanı"
            maxLength={200}
            value={choice.newCompanyName}
            onChange={(newCompanyName) => change({ newCompanyName })}
          />
          <TextField
            label="Şirket kodu"
            maxLength={12}
            value={choice.newCompanyCode}
            onChange={(newCompanyCode) => change({ newCompanyCode })}
          />
        </>
      )}
      {kartDefteriSorulurMu(choice) && (
        <DefterTuruAlani
          label="Defter türü"
          value={choice.defterTuru}
          onChange={(defterTuru) => change({ defterTuru })}
        />
      )}
      <SelectField
        label="Yıl"
        emptyLabel="Bilinmiyor"
        value={String(choice.year ?? '')}
        onChange={(year) => change({ year: Number(year) || null })}
        options={years.map((year) => ({ value: year, label: year }))}
      />
      <ProgramField value={choice.program} onChange={(program) => change({ program })} />
    </div>
  );
}
