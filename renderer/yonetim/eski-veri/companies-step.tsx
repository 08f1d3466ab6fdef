/*
 * Draws the step in which the user decides what an import does with each company, bank, missing
 * user and already imported record. It keeps no state of its own: the choices live in one options
 * object that comes from the caller, and each control hands back a copy of it with a single part
 * replaced. Companies are keyed by their name in the backup, banks by their old id. The lists of
 * present companies and banks come from queries and fill the select boxes.
 */
import { CellInput, TextField } from '#kit/fields/controlled-fields.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { LegacyCompanyTarget, LegacyImportOptions } from '#shared/contracts/yedek/aktarim.ts';
import { formatInteger } from '#shared/text/display.ts';
import { ChoiceList } from '../settings/choice-list.tsx';
import type { OpenedLegacyBackup } from './use-legacy-backup.ts';

/**
 * The const assertion keeps the two values as literal types instead of plain strings, so the
 * chosen one can go into the conflict option unchanged.
 */
const CONFLICTS = [
  { value: 'atla', label: 'Olduğu gibi kalsın' },
  { value: 'guncelle', label: 'Yedektekiyle güncellensin' },
] as const;

interface Props {
  summary: OpenedLegacyBackup['summary'];
  options: LegacyImportOptions;
  /**
   * Gets the whole options object, not just the changed part, so the caller can store it as it
   * comes.
   */
  onChange(options: LegacyImportOptions): void;
}

/** Says for each company and bank of the former program where its records go, and whether its users get accounts. */
export function CompaniesStep({ summary: { companies, banks, newUsers }, options, onChange }: Props) {
  // Companies with another status than "aktif" aren't offered as a target. While the query has no
  // data the list is empty and just the two fixed choices below can be picked.
  const known = (useApiQuery('companies.list', {}).data ?? []).filter(({ status }) => status === 'aktif');
  // The two fixed words share one set of values with the company ids. The select therefore deals
  // in plain strings, and targetOf turns the chosen one back into a typed target.
  const choices = [
    { value: 'atla', label: 'Aktarılmasın' },
    { value: 'yeni', label: 'Yeni şirket aç' },
    ...known.map(({ id, name }) => ({ value: id, label: name })),
  ];
  // Replaces the target of one company and copies the others. The name from the backup is the key,
  // so it has to be the same one the row is drawn with; a title typed for a new company goes into
  // the target and leaves the key alone.
  const setTarget = (name: string, target: LegacyCompanyTarget) =>
    onChange({ ...options, companies: { ...options.companies, [name]: target } });
  return (
    <div className="grid gap-5">
      <PlainTable caption="Şirketler" headers={['Eski programdaki şirket', 'Kayıt', 'Nereye aktarılsın']}>
        {companies.map(({ name, rows }) => {
          // A company without an entry is shown as skipped, but nothing is written to the options
          // until the user picks something.
          const target = options.companies[name] ?? { mode: 'atla' };
          return (
            <tr key={name} className="align-top">
              <th scope="row">{name}</th>
              <td className="tabular-nums">{formatInteger(rows)}</td>
              <td className="grid gap-2">
                <OptionSelect
                  id={`hedef-${name}`}
                  label={`${name}: nereye aktarılsın`}
                  size="sm"
                  value={target.mode === 'mevcut' ? target.companyId : target.mode}
                  onChange={(choice) => setTarget(name, targetOf(choice, name))}
                  options={choices}
                />
                {target.mode === 'yeni' && (
                  <div className="grid grid-cols-[7rem_1fr] gap-2">
                    <CellInput
                      label={`${name}: şirket kodu`}
                      placeholder="Kod"
                      maxLength={20}
                      value={target.code}
                      onChange={(code) => setTarget(name, { ...target, code })}
                    />
                    <CellInput
                      label={`${name}: unvan`}
                      placeholder="Unvan"
                      maxLength={200}
                      value={target.name}
                      onChange={(title) => setTarget(name, { ...target, name: title })}
                    />
                  </div>
                )}
              </td>
            </tr>
          );
        })}
      </PlainTable>
      {banks.length > 0 && <BanksTable banks={banks} options={options} onChange={onChange} />}
      {newUsers.length > 0 && <UsersChoice names={newUsers} options={options} onChange={onChange} />}
      <div className="grid gap-2">
        <h3 className="font-medium text-sm">Daha önce aktarılmış kayıtlar</h3>
        <ChoiceList
          label="Daha önce aktarılmış kayıtlar"
          choices={CONFLICTS}
          value={options.conflict}
          onChange={(conflict) => onChange({ ...options, conflict })}
        />
      </div>
    </div>
  );
}

/**
 * The part of the props that the bank and user choices share; both answer with the full options as
 * well.
 */
interface ChoiceProps {
  options: LegacyImportOptions;
  onChange(options: LegacyImportOptions): void;
}

/**
 * Stands for a new bank in the select only. It isn't stored in the options, where a bank without
 * an entry takes its place.
 */
const NEW_BANK = 'yeni';

/**
 * Matches each bank of the backup with one that exists here, or leaves it to be opened as new. The
 * options hold just the picks the user made by hand.
 */
function BanksTable({
  banks,
  options,
  onChange,
}: ChoiceProps & { banks: OpenedLegacyBackup['summary']['banks'] }) {
  // Unlike the companies above, the banks aren't filtered by status.
  const known = useApiQuery('banks.list', {}).data ?? [];
  const setBank = (legacyId: string, choice: string) => {
    // Takes the old entry out first, so that choosing a new bank leaves none behind. From { a:
    // '1', b: '2' }, setting a to "yeni" gives { b: '2' }, and setting it to '3' gives { b: '2',
    // a: '3' }.
    const { [legacyId]: _, ...others } = options.banks;
    onChange({ ...options, banks: choice === NEW_BANK ? others : { ...others, [legacyId]: choice } });
  };
  // The shown value is the user's pick, else the suggested bank, else a new one. A suggestion is
  // displayed without being written to the options, and the choice of a new bank is offered only
  // where there is no suggestion, so a missing entry can't be read in two ways.
  return (
    <PlainTable caption="Bankalar" headers={['Eski programdaki banka', 'Bu programdaki banka']}>
      {banks.map(({ id, name, suggestedBankId }) => (
        <tr key={id}>
          <th scope="row">{name}</th>
          <td>
            <OptionSelect
              id={`banka-${id}`}
              label={`${name}: bu programdaki banka`}
              size="sm"
              value={options.banks[id] ?? suggestedBankId ?? NEW_BANK}
              onChange={(choice) => setBank(id, choice)}
              options={[
                // A bank of the same name is always the same bank.
                ...(suggestedBankId ? [] : [{ value: NEW_BANK, label: 'Yeni banka aç' }]),
                ...known.map((bank) => ({ value: bank.id, label: bank.name })),
              ]}
            />
          </td>
        </tr>
      ))}
    </PlainTable>
  );
}

/**
 * The options hold a boolean while the choice list works with strings; these two values are
 * translated on the way in and out.
 */
const USER_CHOICES = [
  { value: 'hayir', label: 'Hesap açılmasın' },
  { value: 'evet', label: 'Hesap açılsın' },
] as const;

/**
 * Asks once for all the listed users together, not for each of them. Either choice replaces the
 * whole users object, so a password typed before is gone after switching to "hayir" and back.
 */
function UsersChoice({ names, options, onChange }: ChoiceProps & { names: readonly string[] }) {
  // The password exists only in the variant with import set to true, which is why its field is
  // drawn behind that check.
  const { users } = options;
  return (
    <div className="grid max-w-xl justify-items-start gap-2">
      <h3 className="font-medium text-sm">Burada hesabı olmayan kullanıcılar</h3>
      <p className="text-muted text-sm">{names.join(', ')}</p>
      <ChoiceList
        label="Burada hesabı olmayan kullanıcılar"
        choices={USER_CHOICES}
        value={users.import ? 'evet' : 'hayir'}
        onChange={(choice) =>
          onChange({
            ...options,
            users: choice === 'evet' ? { import: true, temporaryPassword: '' } : { import: false },
          })
        }
      />
      {users.import && (
        <>
          <TextField
            label="Geçici parola"
            type="password"
            value={users.temporaryPassword}
            onChange={(temporaryPassword) =>
              onChange({ ...options, users: { import: true, temporaryPassword } })
            }
          />
          <p className="text-muted text-sm">
            Hesaplar İzleyici rolüyle ve şirketsiz açılır; yetkilerini Kullanıcılar ve Yetkiler ekranından
            verirsiniz. Herkes ilk girişte kendi parolasını belirler.
          </p>
        </>
      )}
    </div>
  );
}

/**
 * Turns a select value into a target; what is neither "atla" nor "yeni" is taken as a company id.
 * Picking "yeni" for a company named Deneme proposes Deneme as the title, which the user may then
 * edit. The target is built afresh each time, so leaving "yeni" and coming back drops an edited
 * code and title.
 */
function targetOf(choice: string, name: string): LegacyCompanyTarget {
  if (choice === 'atla') return { mode: 'atla' };
  return choice === 'yeni' ? { mode: 'yeni', code: '', name } : { mode: 'mevcut', companyId: choice };
}
