/*
 * Keeps the staff list of one workplace: employees are added or edited in a form, archived with a
 * reason, or brought in from a file. An employee's disability is true, false or null in the
 * records but a word in the form and the file, so it is converted on the way in and out. File rows
 * are turned into employees by one function, used both to check and to send them. The permission
 * reasons decide which buttons and row actions are open.
 */
import { FileUpIcon, PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { labelOptions } from '#kit/form/label-options.ts';
import { type ContractField, useContractForm } from '#kit/form/use-contract-form.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyInfo } from '#kit/messages/toasts.ts';
import { ArchiveToggle } from '#kit/page/archive-toggle.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import { columnsWith, type ImportSpec, type ParsedImportRow } from '#shared/belge/imports/import-spec.ts';
import { disabledOf, enteredDate, leftOnUnknownDay } from '#shared/bordro/uygunluk/employee-cells.ts';
import { returnedNote } from '#shared/bordro/uygunluk/employment.ts';
import {
  employeeInputSchema,
  type SgkEmployee,
  type SgkWorkplace,
  sgkCalisanKaydet,
} from '#shared/contracts/bordro/sgk-kayitlar.ts';
import { formatInteger } from '#shared/text/display.ts';
import { useApiMutation, useApiQuery } from '../../../app/api/hooks.ts';
import { StandartIceAktarma } from '../../../veri/ice-aktarma/standart-ice-aktarma.tsx';
import { usePayrollScope } from '../cerceve/page.tsx';
import { EditButton, employeeLabel } from './labels.tsx';

/**
 * Limits the codes named in the message about skipped rows; the number shown there still counts
 * them all.
 */
const SKIPPED_SHOWN = 5;

// Two workplaces may number their staff alike, so the code alone doesn't make a row a known one.
const imported = columnsWith(({ key }) => ({ required: key === 'kod', identity: true }));

/**
 * Used by the check and by the upload, so a row is sent in the form in which it was checked. An
 * absent code becomes '' and is left for the schema to judge, and an empty name becomes null.
 * Filler dates such as 01.01.1900 and 31.12.9999 end up as null.
 */
const importedEmployee = ({ kod = '', ad, dogum, giris, cikis, engelli }: ParsedImportRow['typed']) => ({
  code: kod,
  displayName: ad || null,
  birthDate: enteredDate(dogum),
  hireDate: enteredDate(giris),
  exitDate: enteredDate(cikis),
  disabled: disabledOf(engelli),
});

const EMPLOYEE_IMPORT: ImportSpec = {
  kind: 'sgk-calisan',
  // Gives the reason why a row can't come in, or undefined when it can. The status cell is
  // compared with the converted exit date first, so a filler date counts as none; the employee's
  // own rules follow, and only their first message is shown. 'durum' serves this check alone and
  // isn't sent.
  refusal(typed) {
    const employee = importedEmployee(typed);
    return (
      leftOnUnknownDay(typed.durum, employee.exitDate) ??
      employeeInputSchema.safeParse(employee).error?.issues[0]?.message
    );
  },
  columns: [
    imported('kod', 'Çalışan kodu', 'text', 'Kod', 'Sicil no', 'Sicil', 'Personel no', 'Personel kodu'),
    imported('ad', 'Ad soyad', 'text', 'Ad', 'Adı soyadı', 'Personel', 'Adı', 'İsim', 'Çalışanın adı'),
    imported('ad.2', 'Soyad', 'text', 'Soyadı', 'Soy adı', 'Soyisim', 'Soyismi'),
    imported('dogum', 'Doğum tarihi', 'date', 'Doğum'),
    imported('giris', 'İşe giriş tarihi', 'date', 'İşe giriş', 'Giriş', 'İşe başlama tarihi'),
    imported('cikis', 'İşten çıkış tarihi', 'date', 'İşten ayrılış tarihi', 'İşten ayrılma tarihi', 'Fesih'),
    imported('engelli', 'Engelli', 'text', 'Engel durumu', 'Engel', 'Sakatlık'),
    imported('durum', 'Çalışma durumu', 'text', 'Durum', 'Durumu', 'Personel durumu', 'Status'),
  ],
};

/**
 * Null means that nothing was entered and must not turn into 'hayir'. It becomes undefined, so the
 * select stays on its empty choice.
 */
const disabledChoice = (disabled: boolean | null) =>
  disabled === null ? undefined : disabled ? 'evet' : 'hayir';
const YES_NO = { evet: 'Evet', hayir: 'Hayır' };

const FIELDS: readonly ContractField[] = [
  {
    key: 'code',
    label: 'Çalışan kodu',
    kind: 'text',
    required: true,
    maxLength: 60,
    hint: 'Kimlik numarası yerine sicil numarası kullanın.',
  },
  { key: 'displayName', label: 'Ad soyad', kind: 'text', maxLength: 200 },
  { key: 'hireDate', label: 'İşe giriş tarihi', kind: 'date' },
  { key: 'exitDate', label: 'İşten çıkış tarihi', kind: 'date' },
  { key: 'birthDate', label: 'Doğum tarihi', kind: 'date' },
  {
    key: 'disabled',
    label: 'Engelli',
    kind: 'select',
    options: labelOptions(YES_NO),
    emptyLabel: 'Girilmedi',
  },
];

const column = columnsOf<SgkEmployee>();
/**
 * The disability column keeps the same three states: null leaves the cell empty, while false reads
 * 'Hayır'.
 */
const COLUMNS = [
  column.text('Kod', ({ code }) => code, { alwaysShown: true }),
  column.text('Ad soyad', ({ displayName }) => displayName),
  column.date('İşe giriş', ({ hireDate }) => hireDate),
  column.date('İşten çıkış', ({ exitDate }) => exitDate),
  column.date('Doğum', ({ birthDate }) => birthDate, { givesWay: true }),
  column.text('Engelli', ({ disabled }) => (disabled === null ? null : YES_NO[disabled ? 'evet' : 'hayir'])),
  column.status({ aktif: 'Aktif', arsiv: 'Arşivde' }, ({ status }) => status),
];

/**
 * Everything here is bound to the one workplace passed in: the list, a new employee, the import
 * and the name of an export.
 */
export function EmployeesTab({ workplace }: { workplace: SgkWorkplace }) {
  const { id: workplaceId, companyId, name } = workplace;
  const { label } = usePayrollScope();
  const [includeArchived, setIncludeArchived] = useState(false);
  const [importing, setImporting] = useState(false);
  // The archive switch is part of the request, so turning it on asks for another list instead of
  // filtering the one at hand.
  const list = useApiQuery('sgkTesvik.calisanlar', { workplaceId, includeArchived });
  const { reasonFor } = usePermission();
  const form = useContractForm();
  // Called without an employee it opens an empty form for a new one.
  const edit = (employee?: SgkEmployee) => {
    // The select works with words, so true must be handed over as 'evet'; the rest of the record
    // goes in as it is.
    const row = employee && { ...employee, disabled: disabledChoice(employee.disabled) };
    form.open({
      contract: sgkCalisanKaydet,
      title: employee ? 'Çalışanı düzenle' : 'Yeni çalışan',
      context: name,
      saved: 'Çalışan kaydedildi.',
      fields: FIELDS,
      row,
      // Turns the chosen word back into true, false or null and adds the workplace, which the form
      // has no field for.
      fixed: ({ code, disabled }) => ({ workplaceId, code, disabled: disabledOf(disabled) }),
    });
  };
  const putAway = useApiMutation('sgkTesvik.arsivle');
  const archive = useReasonAction<SgkEmployee>({
    title: (employee) => `Arşive al: ${employeeLabel(employee)}`,
    confirmLabel: 'Arşive al',
    success: 'Çalışan arşive alındı.',
    // `target` tells the archive call what kind of record the id belongs to.
    run: ({ id, version }, reason) => putAway.mutateAsync({ target: 'calisan', id, version, reason }),
  });
  const addAll = useApiMutation('sgkTesvik.calisanTopluAktar', {
    // One upload can end in several ways at once, so each outcome has its own message and an empty
    // one stays silent. With 8 skipped codes, the message gives the number 8 and names the first
    // 5.
    onSuccess({ left, skippedCodes: codes, returnedCodes }) {
      if (left) notifyInfo(`Kayıtlı ${formatInteger(left)} çalışanın işten çıkış tarihi alındı.`);
      if (codes.length)
        notifyInfo(
          `${formatInteger(codes.length)} çalışan kodu zaten kayıtlı olduğu için atlandı: ${codes.slice(0, SKIPPED_SHOWN).join(', ')}.`,
        );
      if (returnedCodes.length) notifyInfo(returnedNote(returnedCodes));
    },
  });
  const apply = (rows: readonly ParsedImportRow[]) =>
    addAll.mutateAsync({ workplaceId, rows: rows.map(({ typed }) => importedEmployee(typed)) });
  // Gives the reason why a record can't be changed, or nothing when it can. An archived record is
  // locked whatever the user's rights are. The table relies on this twice: a row opens only when
  // there is no reason, and the menu shows the reason on the disabled action.
  const locked = ({ status }: SgkEmployee) =>
    status === 'arsiv' ? 'Kayıt arşivde.' : reasonFor('edit', 'uyum');
  // Importing creates employees, so its button needs both rights. The import gets no period
  // because employees don't belong to a month. The form's drawer and the archive dialog have to be
  // rendered at the end, or opening them would show nothing.
  return (
    <>
      <DataTable
        {...tabloDurumu(list)}
        caption="Çalışanlar"
        storageKey="uyum.sgk-calisanlar"
        exportScope={`${label} · ${name}`}
        data={list.data}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        onRowOpen={(employee) => locked(employee) || edit(employee)}
        rowActions={(employee) => [
          { label: 'Düzenle', onSelect: edit, disabledReason: locked(employee) },
          {
            label: 'Arşive al',
            onSelect: archive.ask,
            disabledReason: locked(employee) ?? reasonFor('delete'),
          },
        ]}
        actions={
          <>
            <EditButton size="sm" disabledReason={reasonFor('create')} onClick={() => edit()}>
              <PlusIcon />
              Çalışan ekle
            </EditButton>
            <EditButton
              size="sm"
              variant="outline"
              disabledReason={reasonFor('import') ?? reasonFor('create')}
              onClick={() => setImporting(true)}
            >
              <FileUpIcon />
              Dosyadan aktar
            </EditButton>
          </>
        }
        toolbar={<ArchiveToggle checked={includeArchived} onChange={setIncludeArchived} />}
        emptyState={
          <EmptyState title="Çalışan yok" description="Çalışanları ekleyin ya da dosyadan aktarın." />
        }
      />
      <WideDialog
        dirty={false}
        open={importing}
        onOpenChange={setImporting}
        title="Çalışanları dosyadan aktar"
        description="Kodu kayıtlı olan çalışanın yalnız işten çıkış tarihi alınır; yeniden işe girene yeni kayıt açılır."
      >
        <StandartIceAktarma
          spec={EMPLOYEE_IMPORT}
          companyId={companyId}
          companyLabel={`${label} · ${name}`}
          periodKey={null}
          periodLabel="Dönemden bağımsız"
          onApply={apply}
          onDone={() => setImporting(false)}
        />
      </WideDialog>
      {form.drawer}
      {archive.dialog}
    </>
  );
}
