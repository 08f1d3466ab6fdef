import { buildExecutiveSummary } from '#shared/rapor/degerlendirme/build.ts';
import { KAPI_KODLARI } from '#shared/rapor/degerlendirme/consistency.ts';
import { hedef, kisalt, maddeOlustur } from '#shared/rapor/degerlendirme/items.ts';
import type {
  AttentionItem,
  AttentionPriority,
  ExecutiveSummary,
  GuidanceStep,
} from '#shared/rapor/degerlendirme/summary.ts';
import type { ReportCell, ReportDocument, TableSection } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { normalizeCell } from '#shared/rapor/print/cell-format.ts';
import { EMPTY_VALUE } from '#shared/text/display.ts';
import { placeOf } from './next-steps.ts';
import { type ProviderInput, registerOzetSaglayici } from './providers.ts';

type Row = TableSection['rows'][number];

/** Rows of the report's own tables that still wait for somebody. */
interface WaitingRows {
  /** The table's heading, or its end; every table when absent. */
  tablo?: string;
  /** Which of its rows; all of them when absent. */
  bekler?(row: Row): boolean;
  oncelik: AttentionPriority;
  metin(rows: readonly Row[]): string;
}

/** For a report that has no judgement of its own: its evaluation tells of its warnings and its missing values. */
export interface DocumentSummaryDefinition {
  kod: string;
  konu: string;
  /** The screen to which every item leads. */
  rota: string;
  /** The report's parameter that holds the run. */
  calistirmaParam?: string;
  sabitParametreler?: Readonly<Record<string, string>>;
  dayanak: readonly string[];
  /** Without a warning it judges nothing; so does every report that judges an analysis run. */
  dar?: boolean;
  uyari?: string;
  bekleyen?: readonly WaitingRows[];
  /** The heading of a table of extras: nobody waits for what is empty there. */
  istegeBagli?: string;
  /** Why nothing could be judged. */
  eksikNeden?(input: ProviderInput): string | undefined | Promise<string | undefined>;
  ekBulgular?(input: ProviderInput): readonly AttentionItem[] | Promise<readonly AttentionItem[]>;
  yol?(input: ProviderInput): readonly GuidanceStep[];
}

const isMissingCell = (cell: ReportCell): boolean => typeof cell === 'object' && cell?.status === 'eksik';

export function eksikHucreSayisi({ sections }: ReportDocument, istegeBagli?: string): number {
  let count = 0;
  for (const section of sections) {
    if (section.type === 'keyValue') for (const { value } of section.items) if (isMissingCell(value)) count++;
    if (section.type !== 'table' || (istegeBagli && section.heading === istegeBagli)) continue;
    for (const row of section.rows) for (const key in row) if (isMissingCell(row[key])) count++;
  }
  return count;
}

const tells = (cell: ReportCell): boolean => {
  const { value } = normalizeCell(cell);
  return value !== null && value !== EMPTY_VALUE && Number(value) !== 0;
};

/** Sentences and legal values stand there whatever the company has. */
const ofRecords = ({ heading = '', columns }: TableSection): boolean =>
  columns.length > 1 && !/yasal (parametre|değer)|^Bölümlerin kaynağı$/.test(heading);

/** Some tables have a row for each kind, with zeros for what isn't there. */
const holdsRecords = ({ sections }: ReportDocument): boolean =>
  sections.some((section) => {
    if (section.type === 'keyValue') return section.items.some(({ type, value }) => type && tells(value));
    if (section.type !== 'table' || !ofRecords(section)) return false;
    const values = section.columns.slice(1);
    return section.rows.some((row) => values.some(({ key }) => tells(row[key])));
  });

const rowsUnder = ({ sections }: ReportDocument, heading: string): Row[] =>
  sections.flatMap((section) =>
    section.type === 'table' && section.heading?.endsWith(heading) ? section.rows : [],
  );

export async function belgedenOzet(
  definition: DocumentSummaryDefinition,
  input: ProviderInput,
): Promise<ExecutiveSummary> {
  const { kod, konu, rota, calistirmaParam, sabitParametreler, dayanak, uyari } = definition;
  const { params, document } = input;
  const runId = calistirmaParam && textParam(params, calistirmaParam);
  const parametreler = runId ? { ...sabitParametreler, calistirma: runId } : sabitParametreler;
  const at = (referans: string) => ({
    hedef: hedef(rota, { ...(parametreler && { parametreler }), referans }),
  });
  const item = (priority: AttentionPriority, text: string, referans: string) => {
    const place = placeOf(text, document, at(referans).hedef);
    return maddeOlustur(priority, kisalt(text), { ...(place && { hedef: place }), zorunlu: true });
  };
  const waiting = (definition.bekleyen ?? []).flatMap(
    ({ tablo = '', bekler = () => true, oncelik, metin }) => {
      const rows = rowsUnder(document, tablo).filter(bekler);
      return rows.length ? maddeOlustur(oncelik, kisalt(metin(rows)), at(tablo || document.title)) : [];
    },
  );
  const warnings = document.sections.flatMap((section) =>
    section.type === 'warning' && section.level !== 'bilgi'
      ? section.messages.map((text) =>
          item(section.level === 'kritik' ? 'yuksek' : 'orta', text, section.title ?? 'Raporun uyarıları'),
        )
      : [],
  );
  const scope = document.scope.map(({ label, value }) => `${label}: ${value}`).join('; ');
  const awaited = eksikHucreSayisi(document, definition.istegeBagli);
  const eksikNeden = await definition.eksikNeden?.(input);
  const gap = `${awaited} değer için bilgi bekleniyor; bu değerler hesaplanamadığı için raporda boş bırakıldı.`;
  return buildExecutiveSummary({
    kod,
    konu,
    // A run that other reports call critical is not good for what this one doesn't look at, and a list that nobody
    // judges is neither good nor bad.
    dar: definition.dar ?? (KAPI_KODLARI.has(kod) || !(definition.bekleyen ?? definition.ekBulgular)),
    bos: !holdsRecords(document),
    ...(eksikNeden && { eksikNeden }),
    bulgular: [
      ...warnings,
      ...(awaited ? [item('orta', gap, 'Bilgi bekleniyor işaretli değerler')] : []),
      ...waiting,
      ...((await definition.ekBulgular?.(input)) ?? []),
    ],
    yol: definition.yol?.(input) ?? [],
    ...(!definition.bekleyen && {
      yargiEk:
        'Bu özet raporun uyarı bölümlerinden ve eksik veri işaretlerinden derlendi; ayrıntı tablolardadır.',
    }),
    dayanak,
    // The last value may be a sentence.
    kapsam: (scope || document.title).replace(/\.?$/, '.'),
    uyarilar: uyari ? [uyari] : [],
  });
}

export const registerBelgeOzeti = (definition: DocumentSummaryDefinition): void =>
  registerOzetSaglayici(definition.kod, (input) => belgedenOzet(definition, input));
