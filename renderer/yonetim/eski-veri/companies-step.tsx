import { CellInput } from '#kit/fields/controlled-fields.tsx';
import { OptionSelect } from '#kit/form/option-select.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { LegacyCompanyTarget, LegacyImportOptions } from '#shared/contracts/yedek/aktarim.ts';
import { formatInteger } from '#shared/text/display.ts';
import { ChoiceList } from '../settings/choice-list.tsx';
import type { OpenedLegacyBackup } from './use-legacy-backup.ts';

const CONFLICTS = [
  { value: 'atla', label: 'Olduğu gibi kalsın' },
  { value: 'guncelle', label: 'Yedektekiyle güncellensin' },
] as const;

interface Props {
  companies: OpenedLegacyBackup['summary']['companies'];
  options: LegacyImportOptions;
  onChange(options: LegacyImportOptions): void;
}

/** Says for each company of the former program where its records go. */
export function CompaniesStep({ companies, options, onChange }: Props) {
  const known = useApiQuery('companies.list', {}).data ?? [];
  const choices = [
    { value: 'atla', label: 'Aktarma' },
    { value: 'yeni', label: 'Yeni şirket aç' },
    ...known.map(({ id, name }) => ({ value: id, label: name })),
  ];
  const setTarget = (name: string, target: LegacyCompanyTarget) =>
    onChange({ ...options, companies: { ...options.companies, [name]: target } });
  return (
    <div className="grid gap-5">
      <PlainTable caption="Şirketler" headers={['Eski programdaki şirket', 'Kayıt', 'Nereye aktarılsın']}>
        {companies.map(({ name, rows }) => {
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

function targetOf(choice: string, name: string): LegacyCompanyTarget {
  if (choice === 'atla') return { mode: 'atla' };
  return choice === 'yeni' ? { mode: 'yeni', code: '', name } : { mode: 'mevcut', companyId: choice };
}
