// What the startup and export screens share.
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Card } from '#kit/fields/card.tsx';
import type { ContractField } from '#kit/form/use-contract-form.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import type { IssueDto, ParamUseDto } from '#shared/contracts/tesvik/girisim/view.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { GIRIS_REPORT_CODE } from '#shared/tesvik/girisim/targets.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { useTesvikScope } from '../kit/scope.ts';

export { labelOptions as options } from '#shared/text/options.ts';

/**
 * The Record type demands an entry for every severity in the contract, so a new one does not
 * compile until it has a label and a tone.
 */
const SEVERITY: Readonly<Record<IssueDto['severity'], { label: string; tone: Tone }>> = {
  kritik: { label: 'Kritik', tone: 'danger' },
  uyari: { label: 'Dikkat', tone: 'warning' },
  bilgi: { label: 'Bilgi', tone: 'info' },
};

/**
 * The key joins code and message because one code may come up several times with different texts.
 * An empty list draws nothing, not even an empty `ul`.
 */
export function IssueList({ issues }: { issues: readonly IssueDto[] }) {
  if (!issues.length) return null;
  return (
    <ul className="grid gap-2 text-sm">
      {issues.map(({ code, severity, message }) => (
        <li key={`${code} ${message}`} className="flex items-start gap-2">
          <StatusBadge {...SEVERITY[severity]} />
          <span className="wrap-anywhere pt-0.5">{message}</span>
        </li>
      ))}
    </ul>
  );
}

/**
 * Keyed by the contract's status in the same complete way as SEVERITY. 'yok' has the tone of
 * danger because, as the card below tells the user, nothing is calculated for a value that is
 * missing.
 */
const USE: Readonly<Record<ParamUseDto['status'], { label: string; tone: Tone }>> = {
  yok: { label: 'Defterde yok', tone: 'danger' },
  dogrulanmali: { label: 'Doğrulanmalı', tone: 'warning' },
  onayli: { label: 'Onaylı', tone: 'success' },
};

interface ParamTableProps {
  params: readonly ParamUseDto[] | undefined;
  title?: string;
}

/**
 * The default of [] lets a screen pass `view?.params` before its data has arrived; the card then
 * stays away until there is a parameter to show. Rows are keyed by code and validFrom, so one code
 * can be listed for several periods. An end date is printed only beside a start date.
 */
export function ParamTable({ params = [], title = 'Hesapta kullanılan parametreler' }: ParamTableProps) {
  if (!params.length) return null;
  return (
    <Card
      title={title}
      description="Değerler Parametreler ekranından gelir; dayanak, madde ve belge sürümü orada görülür. Defterde olmayan değer için hesap yapılmaz."
    >
      <ul className="grid gap-2 text-sm">
        {params.map(({ code, label, value, validFrom, validTo, status }) => (
          <li key={`${code} ${validFrom}`} className="flex flex-wrap items-center gap-2">
            <StatusBadge {...USE[status]} />
            <span>
              {label}:{' '}
              <strong className="tabular-nums">
                {value ? usedParameterText({ code, value }) : 'değer yok'}
              </strong>
              {validFrom && ` · yürürlük ${formatDateTR(validFrom)}`}
              {validFrom && validTo && ` - ${formatDateTR(validTo)}`}
            </span>
          </li>
        ))}
      </ul>
    </Card>
  );
}

/**
 * The comparison with 0 is needed: a bare `steps.length` would make React print "0" for an empty
 * list, while false prints nothing. BulletList is therefore never reached without items, and its
 * emptyText stays blank.
 */
export const Steps = ({ steps }: { steps: readonly string[] }) =>
  steps.length > 0 && (
    <Ayrinti baslik="Hesap adımları" acik>
      <div className="text-sm">
        <BulletList items={steps} emptyText="" />
      </div>
    </Ayrinti>
  );

interface HeaderProps {
  title: string;
  description: string;
}

/** The head of an entrepreneurship screen, with the one report and evaluation of all three. */
export function GirisimHeader({ title, description }: HeaderProps) {
  const { companyId } = useTesvikScope();
  const { reasonFor } = usePermission();
  // One object goes to both the report button and the evaluation note, so the two speak of the
  // same company. Without a chosen company `sirket` is null and not undefined.
  const params = { sirket: companyId ?? null };
  return (
    <>
      <PageHeader
        title={title}
        description={description}
        actions={
          <RaporAlDugmesi
            code={GIRIS_REPORT_CODE}
            params={params}
            baslik="Girişim ve fikrî hak raporu"
            disabledReason={reasonFor('export', 'tesvik')}
          />
        }
      />
      <GenelDegerlendirmeNotu code={GIRIS_REPORT_CODE} params={params} />
    </>
  );
}

/** The record that was opened in a list, else its first. */
export function useChosen<Row>(rows: readonly Row[] | undefined, idOf: (row: Row) => string) {
  // The choice lives in the URL and not in component state. An id that is not among the rows, for
  // instance after the archive filter changed, falls back to the first row; with no rows, or
  // before they are loaded, `chosen` is undefined.
  const [filters, setFilters] = useUrlFilters();
  return {
    chosen: rows?.find((row) => idOf(row) === filters.kayit) ?? rows?.[0],
    // The other filters are spread in first, so opening a record does not drop them, for instance
    // the archive switch.
    choose: (row: Row) => setFilters({ ...filters, kayit: idOf(row) }, { toTop: true }),
  };
}

/** A choice among the codes of a label table; it begins with `initial`, else with the first. */
export const choice = (
  key: string,
  label: string,
  labels: Readonly<Record<string, string>>,
  more: Partial<ContractField> = {},
): ContractField => ({
  key,
  label,
  kind: 'select',
  required: true,
  options: labelOptions(labels),
  initial: Object.keys(labels)[0],
  ...more,
});

/**
 * Shared by several forms as one object, so it must not be changed in place. It is not required.
 */
export const NOTE_FIELD: ContractField = { key: 'note', label: 'Not', kind: 'textarea', wide: true };

/** The company's records to which another can be tied; what is archived stays only where it was chosen before. */
export const linkField = (
  key: string,
  label: string,
  choices: readonly { id: string; name: string; archived?: boolean }[],
  more: Partial<ContractField> = {},
): ContractField => ({
  key,
  label,
  kind: 'select',
  emptyLabel: 'Seçilmedi',
  options: choices.map(({ id, name, archived }) => ({
    value: id,
    label: archived ? `${name} (kullanımda değil)` : name,
  })),
  // Stricter than the options: an archived record stays in the list under its marked name but does
  // not fit. With A active and B archived, A gives true, B gives false, and so does an id that is
  // not in the list. `more` comes after it and can replace it.
  fits: (chosen) => choices.some(({ id, archived }) => id === chosen && !archived),
  ...more,
});
