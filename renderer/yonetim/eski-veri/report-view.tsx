/*
 * Shows the result of an import as a table of counts, followed by the rows that weren't taken and
 * the matches that were made. ReportView draws a report wherever it is needed, be it a preview or
 * a finished run. ReportDialog puts it in a window for a stored report and adds the file, the
 * time, the security copy and a button for the printable report.
 */
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#kit/primitives/dialog.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { PlainTable } from '#kit/table/plain-table.tsx';
import type {
  LegacyImportCounts,
  LegacyImportReport,
  StoredLegacyReport,
} from '#shared/contracts/yedek/aktarim.ts';
import { LEGACY_IMPORT_REPORT_CODE } from '#shared/rapor/codes.ts';
import { formatDateTime } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';

/**
 * The first header belongs to the label and the other five to the figures below, in the same
 * order. Adding or moving a figure means changing both lists, since nothing but the position ties
 * them together.
 */
const HEADERS = ['Kayıt türü', 'Okunan', 'Yeni', 'Güncellenen', 'Zaten var', 'Alınamayan'];
/**
 * The const assertion makes each entry a literal key, which lets Row read the counts by it with
 * type checking.
 */
const FIGURES = ['read', 'created', 'updated', 'existing', 'failed'] as const;

/** What became of the rows of a backup, and why some were refused. */
export function ReportView({ report: { tables, totals, lines, mappings } }: { report: LegacyImportReport }) {
  // Each table entry carries its counts next to its label, so it is passed to Row whole. The two
  // lower parts are left out when they are empty. Their React keys join two fields, such as label
  // and message, because a label alone may occur more than once.
  return (
    <div className="grid gap-4">
      <PlainTable caption="Kayıt türlerine göre sonuç" headers={HEADERS}>
        {tables.map((table) => (
          <Row key={table.label} label={table.label} counts={table} />
        ))}
        <Row label="Toplam" counts={totals} />
      </PlainTable>
      {lines.length > 0 && (
        <section className="grid gap-1.5">
          <h3 className="font-medium text-sm">Aktarılmayan kayıtlar</h3>
          <ul className="grid gap-1 text-sm">
            {lines.map(({ label, message, rows }) => (
              <li key={`${label}:${message}`}>
                <span className="text-muted">
                  {label}, {formatInteger(rows)} kayıt:
                </span>{' '}
                {message}
              </li>
            ))}
          </ul>
        </section>
      )}
      {mappings.length > 0 && (
        <PlainTable caption="Eşleştirmeler" headers={['Eski programda', 'Bu programda']}>
          {mappings.map(({ label, from, to }) => (
            <tr key={`${label}:${from}`}>
              <th scope="row">
                <span className="text-muted">{label}:</span> {from}
              </th>
              <td>{to}</td>
            </tr>
          ))}
        </PlainTable>
      )}
    </div>
  );
}

/**
 * One line of counts, used for a kind of record and for the total alike. The bold type comes from
 * being the last row of the table, not from a prop, so the total has to stay at the end.
 */
const Row = ({ label, counts }: { label: string; counts: LegacyImportCounts }) => (
  <tr className="last:font-semibold">
    <th scope="row">{label}</th>
    {FIGURES.map((figure) => (
      <td key={figure} className="tabular-nums">
        {formatInteger(counts[figure])}
      </td>
    ))}
  </tr>
);

/**
 * Open as long as there is a report, so the caller closes it by setting the report to null in
 * onClose.
 */
export function ReportDialog({ report, onClose }: { report: StoredLegacyReport | null; onClose(): void }) {
  // The content is drawn only with a report, which keeps the reads of its fields below from
  // meeting null. The sentence on the security copy appears only if the report names one.
  return (
    <Dialog open={report !== null} onOpenChange={onClose}>
      {report && (
        <DialogContent className="max-w-[min(48rem,calc(100vw-2rem))]">
          <DialogHeader>
            <DialogTitle>Aktarım raporu</DialogTitle>
            <DialogDescription>
              {report.fileName} dosyasından {formatDateTime(report.at)} tarihinde aktarıldı.
              {report.safetyCopy && ` Öncesinde alınan güvenlik kopyası: ${report.safetyCopy}`}
            </DialogDescription>
          </DialogHeader>
          <ReportView report={report} />
          <div className="flex justify-end">
            <RaporAlDugmesi code={LEGACY_IMPORT_REPORT_CODE} params={{ aktarim: report.id }} />
          </div>
        </DialogContent>
      )}
    </Dialog>
  );
}
