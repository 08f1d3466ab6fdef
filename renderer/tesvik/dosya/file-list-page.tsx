/*
 * Shows the support files of one institution under a company header, with a summary, a table and
 * the ways to add, edit, archive and open a file. One query feeds both the summary and the table.
 * Opening a file is no route change here: the row's id and company are written to the URL filters.
 * Forms and status changes run through the actions of the caller, whose dialogs are rendered once
 * at the end.
 */
import type { ComponentProps } from 'react';
import type { ContractForm } from '#kit/form/use-contract-form.tsx';
import { OkunanOzet } from '#kit/ozet/okunan-ozet.tsx';
import { type Addition, AddRecord, RecordSection } from '#kit/record/record-section.tsx';
import type { ArchivableRecord, RecordActions } from '#kit/record/use-record-actions.tsx';
import type { DataColumn } from '#kit/table/columns.ts';
import { columnsOf } from '#kit/table/columns-of.tsx';
import {
  INSTITUTION_PARAM,
  type SupportInstitution,
  TUBITAK_KOSGEB_REPORT_CODE,
} from '#shared/tesvik/dosya/report-code.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { CompanyHeader } from '../kit/company-header.tsx';
import { useTesvikScope } from '../kit/scope.ts';

/**
 * The company travels with each card because the list can span several companies when none is
 * chosen.
 */
interface FileCard extends ArchivableRecord {
  companyId: string;
  companyName: string;
}

interface Props<Card extends FileCard> {
  title: string;
  description: string;
  /** The institution, by which the summary and the table are known. */
  prefix: SupportInstitution;
  /**
   * The query must satisfy two readers: RecordSection takes the whole object, and the table takes
   * its rows from data.files. While data is undefined, the button for adding shows as loading.
   */
  query: ComponentProps<typeof RecordSection>['query'] & {
    data: { headline: string; attention: string[]; next: string[]; files: Card[] } | undefined;
    isError: boolean;
  };
  actions: RecordActions<'dosya'>;
  columns: readonly DataColumn<Card>[];
  empty: string;
  nameOf(file: Card): string;
  /** The form of a file, or of a new one; none while what it offers is being read. */
  form: ((file?: Card) => ContractForm) | undefined;
  /** Why no file can be opened. */
  addReason?: string | null | undefined;
}

/** An institution's support files; a row leads to its file. */
export function FileListPage<Card extends FileCard>({
  title,
  description,
  prefix,
  query,
  actions,
  columns,
  empty,
  nameOf,
  form,
  addReason,
}: Props<Card>) {
  // With a company chosen, the table drops its company column; without one, the column is put in
  // front of the caller's.
  const { companyId, companyReason } = useTesvikScope();
  const [filters, setFilters] = useUrlFilters();
  // The file's own company is stored as dosyaSirket beside its id, and not the company of the
  // current scope, which may be empty. The other filters are kept, so the archive choice survives
  // opening a file.
  const open = ({ id, companyId: dosyaSirket }: Card) =>
    setFilters({ ...filters, dosya: id, dosyaSirket }, { toTop: true });
  // The same object serves the header button and the table section, so both share one label and
  // one reason. A missing company is reported before the caller's addReason.
  const add: Addition = {
    label: 'Dosya aç',
    disabledReason: companyReason ?? addReason,
    // While the form is still undefined a click does nothing; the row's edit action is left out
    // for the same time.
    run: () => form && actions.open(form()),
  };
  const company = columnsOf<Card>().text('Şirket', ({ companyName }) => companyName, { givesWay: true });
  return (
    <div className="grid grid-cols-1 gap-4">
      <CompanyHeader
        title={title}
        description={description}
        code={TUBITAK_KOSGEB_REPORT_CODE}
        evaluated={{ [INSTITUTION_PARAM]: prefix }}
        actions={<AddRecord inHead add={add} module="tesvik" loading={!query.data} />}
      />
      <OkunanOzet query={query} onek={prefix} kimlik="dosyalar" />
      <RecordSection
        module="tesvik"
        query={query}
        title="Dosyalar"
        storageKey={`tesvik.${prefix}-dosyalari`}
        data={query.data?.files}
        columns={companyId ? columns : [company, ...columns]}
        recordOf={(file) => file}
        add={add}
        addInHead
        toolbar={<ArchiveSwitch />}
        empty={empty}
        onRowOpen={open}
        rowActions={(file) => [
          { label: 'Aç', onSelect: () => open(file) },
          ...(form ? [actions.formAction<Card>('Düzenle', file, () => form(file))] : []),
          actions.statusAction(file, 'dosya', `${nameOf(file)} dosyası`),
        ]}
      />
      {actions.dialogs}
    </div>
  );
}
