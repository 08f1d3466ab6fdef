/*
 * Draws suggested journal entries with their lines, totals, warnings and notes, and lets the user
 * copy or export them. The entries arrive already chosen and are shown in the given order, which
 * also numbers their headings. Copying and exporting work on the same entries as the display,
 * through the two forms of the export module. The export goes through the report window, which is
 * rendered at the end of the list.
 */
import { CopyIcon, DownloadIcon } from 'lucide-react';
import type { MouseEvent } from 'react';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { entryTotals, type JournalEntryProposal } from '#shared/vergi/yevmiye/proposal.ts';
import { entryHeading, JOURNAL_SECTION_TITLE, lineName } from '#shared/vergi/yevmiye/texts.ts';
import { classes } from '../classes.ts';
import { Notice } from '../fields/notice.tsx';
import { eachText } from '../messages/each-text.ts';
import { notifyInfo, notifySuccess } from '../messages/toasts.ts';
import { ActionButton } from '../page/action-button.tsx';
import { Button } from '../primitives/button.tsx';
import { useRaporPenceresi } from '../report/use-rapor-penceresi.tsx';
import { PlainTable } from '../table/plain-table.tsx';
import { TABLE_EXPORT_FORMATS } from '../table/table-export.ts';
import { copyWithTextarea } from '../window/copy-with-textarea.ts';
import { journalTable, journalText } from './journal-export.ts';

/**
 * The card passes these through untouched. The company id also decides there whose choices are
 * loaded, while here it only accompanies the export.
 */
export interface JournalExportProps {
  companyId?: string | null;
  exportTitle?: string;
  exportScope?: string;
}

/**
 * Writes the answer as text for data attributes, where both cases are to be readable from the
 * page.
 */
export const yesNo = (holds: boolean) => (holds ? 'evet' : 'hayir');

/** Suggested entries as they are given: choosing among variants is the card's affair. */
export function YevmiyeMaddesi({
  entries,
  companyId,
  exportTitle: title = JOURNAL_SECTION_TITLE,
  exportScope: scope,
}: JournalExportProps & { entries: readonly JournalEntryProposal[] }) {
  const { ac, pencere } = useRaporPenceresi();
  // The copy holds the full text with warnings and notes. When the clipboard refuses, the message
  // points to the export as the other way out.
  const copy = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    if (copyWithTextarea(journalText(entries), currentTarget.parentElement ?? currentTarget))
      notifySuccess('Maddeler panoya kopyalandı.');
    else notifyInfo('Pano kullanılamadı; maddeleri dışa aktarın.');
  };
  // Without a company the field is left undefined instead of being sent as an empty list.
  const companyIds = companyId ? [companyId] : undefined;
  // The table is built on the click, so it holds the entries of the current render. Its columns
  // and rows are spread into the source beside title and scope.
  const exportLines = () =>
    ac({
      baslik: title,
      kaynak: { tur: 'tablo', title, scope, companyIds, ...journalTable(entries) },
      formats: TABLE_EXPORT_FORMATS,
    });
  // The entry's key serves as React key, so the list must hold one variant of an entry at a time.
  // The buttons appear as soon as one entry has lines; entries made of text alone offer nothing to
  // copy or export.
  return (
    <div className="grid min-w-0 gap-4">
      {entries.map((entry, index) => (
        <Entry key={entry.key} entry={entry} heading={entryHeading(entry, index)} />
      ))}
      {entries.some(({ lines }) => lines.length) && (
        <div className="flex flex-wrap justify-end gap-2">
          <Button variant="outline" size="sm" onClick={copy}>
            <CopyIcon />
            Metin olarak kopyala
          </Button>
          <ActionButton variant="outline" size="sm" permission="export" onClick={exportLines}>
            <DownloadIcon />
            Dışa aktar
          </ActionButton>
        </div>
      )}
      {pencere}
    </div>
  );
}

/**
 * null means that the line has no amount on this side and leaves the cell blank; a zero is printed
 * as an amount.
 */
const Amount = ({ minor }: { minor: number | null }) => (
  <td className="w-44 whitespace-nowrap text-right tabular-nums">
    {minor !== null && formatMoneyMinor(minor)}
  </td>
);

function Entry({ entry, heading }: { entry: JournalEntryProposal; heading: string }) {
  // Warnings and assumptions may be missing on an entry; as empty lists they need no further
  // checks below.
  const { key, lines, description, warnings = [], assumptions = [], basis } = entry;
  const { debit, credit, balanced } = entryTotals(entry);
  // A credit line is indented by its name, going by credit not being null, so a credit of zero is
  // indented too. The totals row stands inside the table and therefore disappears together with
  // the lines. The basis always closes the notes, even when there are no assumptions.
  return (
    <article data-yevmiye-madde={key} data-yevmiye-dengeli={yesNo(balanced)} className="grid min-w-0 gap-2">
      <div>
        <h3 className="font-medium">{heading}</h3>
        <p className="text-muted text-sm">{description}</p>
      </div>
      {lines.length > 0 && (
        <PlainTable
          caption={heading}
          headers={['Hesap kodu', 'Hesap adı', 'Borç', 'Alacak']}
          className="[&_thead_th:nth-child(n+3)]:text-right"
        >
          {lines.map((line, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: an account may stand twice, and the lines never move
            <tr key={place}>
              <td className="w-24 font-mono">{line.account}</td>
              <th scope="row">
                <span className={classes('block', line.credit !== null && 'pl-6')}>{lineName(line)}</span>
              </th>
              <Amount minor={line.debit} />
              <Amount minor={line.credit} />
            </tr>
          ))}
          <tr className="bg-sunken font-semibold">
            <td colSpan={2}>Toplam</td>
            <Amount minor={debit} />
            <Amount minor={credit} />
          </tr>
        </PlainTable>
      )}
      {warnings.map(
        eachText((warning, key) => (
          <Notice key={key} tone="warning">
            {warning}
          </Notice>
        )),
      )}
      <div className="grid gap-0.5 text-muted text-xs">
        {[...assumptions, `Dayanak: ${basis}`].map(eachText((note, key) => <p key={key}>{note}</p>))}
      </div>
    </article>
  );
}
