/*
 * Shows the records of an opened customs file in two components: import declarations with their
 * lines, and usage events. Both take company, data, query and actions from the same `open` object
 * and keep no state of their own. The columns are built once at module level, and money cells go
 * through `entered`, which tells a missing amount from a partial one. The actions of a row pass
 * through `writing` together with `open`, and records are given the company id before they are
 * handed on.
 */
import { RecordSection } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import type { GumrukDeclaration, GumrukEvent, GumrukLine } from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { GUMRUK_TAX_KEYS, GUMRUK_USAGE_LABELS } from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import type { FigureDto } from '#shared/wire/figure-dto.ts';
import { typedQuantity } from '../decimal-text.ts';
import { declarationForm, eventForm, lineForm } from './forms.ts';
import { type OpenGumrukFile, writing } from './open-file.ts';

const ofDeclaration = columnsOf<GumrukDeclaration>();
/**
 * The count takes only lines with status 'aktif': three lines with one archived show as 2, while
 * the table of lines below is handed all three.
 */
const DECLARATION_COLUMNS = [
  ofDeclaration.text('Beyanname', ({ declarationNo }) => declarationNo, { givesWay: false }),
  ofDeclaration.date('Tarih', ({ declarationDate }) => declarationDate),
  ofDeclaration.count('Kalem', ({ lines }) => lines.filter(({ status }) => status === 'aktif').length),
  ofDeclaration.text('Not', ({ note }) => note, { givesWay: true }),
];

/**
 * The line travels with its declaration because the table shows the declaration's number and
 * `lineForm` needs the declaration to edit the line.
 */
interface DeclaredLine {
  declaration: GumrukDeclaration;
  line: GumrukLine;
}

/**
 * Null stands for an amount not entered, 0 for an entered one. 100000, null and 5000 give the sum
 * of 105000 minor units with status 'kismi'; with no null the status is 'kesin'.
 */
const entered = (...minors: readonly (number | null)[]): FigureDto => {
  const known = minors.filter((minor) => minor !== null);
  const shared = { unit: 'para' as const, sources: [] };
  // Has to come before the sum, or a line without any entry would show a total instead of a
  // missing value.
  if (!known.length) return { ...shared, value: null, status: 'eksik' };
  const value = minorToDecimal(sumMinor(known)).toString();
  return known.length === minors.length
    ? { ...shared, value, status: 'kesin' }
    : { ...shared, value, status: 'kismi', note: 'Bazı vergilerin tutarı girilmedi.' };
};
/**
 * One missing tax makes the whole figure partial. `taxes` must hold an entry for each key of the
 * list, since the part is read from it directly.
 */
const taxed = ({ taxes }: GumrukLine, part: 'assessedMinor' | 'paidMinor') =>
  entered(...GUMRUK_TAX_KEYS.map((key) => taxes[key][part]));

/**
 * Passes on the currency of the line, so that the value is shown in it; the tax columns use the
 * builder below, which is given no currency.
 */
const ofLine = columnsOf<DeclaredLine>(({ line }) => line.currency);
const inLira = columnsOf<DeclaredLine>();
const LINE_COLUMNS = [
  ofLine.text('Beyanname', ({ declaration }) => declaration.declarationNo),
  ofLine.text('Kalem', ({ line }) => line.itemLabel, { givesWay: false }),
  ofLine.text('Miktar', ({ line }) => typedQuantity(line.qty), { align: 'right', givesWay: false }),
  ofLine.figure('Değer', ({ line }) => entered(line.valueMinor)),
  ofLine.text('TL kuru', ({ line }) => line.fxRate && typedQuantity(line.fxRate), {
    align: 'right',
    givesWay: true,
  }),
  inLira.figure('Tahakkuk', ({ line }) => taxed(line, 'assessedMinor')),
  inLira.figure('Ödenen', ({ line }) => taxed(line, 'paidMinor'), { givesWay: true }),
];

/** Import declarations, and what stands on each. */
export function DeclarationsSection({ open }: { open: OpenGumrukFile }) {
  const { companyId, detail, query, actions, blocked } = open;
  const { file, items, declarations } = detail;
  const shared = { module: 'tesvik', query } as const;
  const at = { companyId, file };
  // One row for each line, in the order of the declarations. Declarations with two lines and none
  // give two rows.
  const lines = declarations.flatMap((declaration) =>
    declaration.lines.map((line) => ({ declaration, line })),
  );
  // The second section has no `add`: a line belongs to a declaration, so it is created from that
  // declaration's row.
  return (
    <>
      <RecordSection
        {...shared}
        title="İthalat beyannameleri"
        storageKey="tesvik.gumruk-beyannameler"
        data={declarations}
        columns={DECLARATION_COLUMNS}
        recordOf={(declaration) => ({ ...declaration, companyId })}
        add={{
          label: 'Beyanname ekle',
          disabledReason: blocked,
          // Without a declaration the form starts a new one; the row action passes the existing
          // one to edit its heading.
          run: () => actions.open(declarationForm(at)),
        }}
        empty="İthalat yapıldığında beyannameyi ekleyin, ardından satırından kalemlerini girin."
        rowActions={(declaration) =>
          writing(
            open,
            actions.formAction<GumrukDeclaration>('Kalem ekle', declaration, () =>
              lineForm(at, items, declaration),
            ),
            actions.formAction<GumrukDeclaration>('Başlığı düzenle', declaration, () =>
              declarationForm(at, declaration),
            ),
            actions.statusAction<GumrukDeclaration>(
              { ...declaration, companyId },
              'beyanname',
              `Beyanname "${declaration.declarationNo}"`,
            ),
          )
        }
      />
      <RecordSection
        {...shared}
        title="Beyanname kalemleri"
        storageKey="tesvik.gumruk-beyanname-kalemleri"
        data={lines}
        columns={LINE_COLUMNS}
        recordOf={({ line }) => ({ ...line, companyId })}
        empty="Beyannamenin satırından kalem ekleyin."
        rowActions={({ declaration, line }) =>
          writing(
            open,
            actions.formAction<DeclaredLine>('Düzenle', line, () => lineForm(at, items, declaration, line)),
            actions.statusAction<DeclaredLine>(
              { ...line, companyId },
              'satir',
              `Beyanname kalemi "${line.itemLabel}"`,
            ),
          )
        }
      />
    </>
  );
}

const ofEvent = columnsOf<GumrukEvent>();
/**
 * An event carries its own item label, so no lookup in the items is needed. A missing quantity is
 * passed on as it is and not formatted.
 */
const EVENT_COLUMNS = [
  ofEvent.text('Kalem', ({ itemLabel }) => itemLabel, { givesWay: false }),
  ofEvent.text('Olay', ({ kind }) => GUMRUK_USAGE_LABELS[kind], { givesWay: false }),
  ofEvent.date('Tarih', ({ eventDate }) => eventDate),
  ofEvent.text('Miktar', ({ qty }) => qty && typedQuantity(qty), { align: 'right', givesWay: false }),
  ofEvent.text('Kanıt', ({ evidenceRef }) => evidenceRef, { givesWay: true }),
  ofEvent.text('Açıklama', ({ note }) => note, { givesWay: true }),
];

/** What became of the imported goods. */
export function EventsSection({ open }: { open: OpenGumrukFile }) {
  const { companyId, detail, query, actions, blocked } = open;
  const { file, items, events } = detail;
  // `blocked` wins over the missing item, as its reason comes first in the `??`. An empty list and
  // a list without an active item both disable the button with the same hint.
  return (
    <RecordSection
      module="tesvik"
      query={query}
      title="Kullanım ve olaylar"
      storageKey="tesvik.gumruk-olaylar"
      data={events}
      columns={EVENT_COLUMNS}
      recordOf={(event) => ({ ...event, companyId })}
      add={{
        label: 'Olay kaydet',
        disabledReason:
          blocked ??
          (items.some(({ status }) => status === 'aktif')
            ? null
            : 'Önce eşya / makine listesine kalem ekleyin.'),
        run: () => actions.open(eventForm({ companyId, file }, items)),
      }}
      empty="İthal edilen eşyanın kullanıma alınmasını, iadesini ya da belge revizyonunu kaydedin."
      rowActions={(event) =>
        writing(
          open,
          actions.statusAction<GumrukEvent>(
            { ...event, companyId },
            'olay',
            `Olay "${GUMRUK_USAGE_LABELS[event.kind]}"`,
          ),
        )
      }
    />
  );
}
