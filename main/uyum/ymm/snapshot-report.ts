// A frozen copy as a document: what was kept of a sworn adviser's file or a support report, and nothing of today.
import { z } from 'zod';
import { ymmDosyaDetaySchema, ymmDosyaSchema } from '#shared/contracts/uyum/ymm.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { usedParameterText } from '#shared/parametre/used-parameter.ts';
import { ANLIK_GORUNTU_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportCell, ReportColumnType, ReportDocument, ReportSection } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { DESTEK_RAPOR_ANLIK_TABLOSU, destekRaporTanimi } from '#shared/tesvik/destek/raporlar.ts';
import { formatDate, formatDateTime } from '#shared/text/dates.ts';
import { TEBLIG49_VERGI_TURU_ADLARI } from '#shared/uyum/teblig49/items.ts';
import { YMM_DOSYA_ANLIK_TABLOSU } from '#shared/uyum/ymm/files.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import {
  type CalcSnapshotRow,
  findCalcSnapshot,
  listNewestSnapshots,
} from '../../db/stores/karar/calc-snapshots.ts';
import { listYmmFiles } from '../../db/stores/uyum/ymm.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { companyIdsInReach } from '../../router/context.ts';
import { ITEM_COLUMNS, itemRow } from './report-section.ts';

/**
 * Taken from the live contract, so a change to an item's shape also changes what is accepted from
 * old copies. A newly required field makes copies without it unreadable unless frozenFile loosens
 * it.
 */
const item = ymmDosyaDetaySchema.shape.items.element;
/** What later builds have added may be missing. */
const frozenFile = z.object({
  file: ymmDosyaSchema.pick({ title: true, taxKind: true, year: true }),
  companyName: z.string(),
  from: z.string(),
  to: z.string(),
  headline: z.string(),
  items: z.array(
    item.extend({ evaluation: item.shape.evaluation.unwrap().partial({ ready: true }).nullable() }),
  ),
  parameters: ymmDosyaDetaySchema.shape.parameters,
});

const unreadable = () =>
  new ZvError('DOGRULAMA', 'Anlık görüntünün içeriği okunamadı; yeni bir anlık görüntü alın.');

/**
 * Lays out a kept file detail as a report, from the kept values alone. The code is left out of the
 * return type because build sets it for both kinds of copy.
 */
function documentOfFile(kept: unknown): Omit<ReportDocument, 'code'> {
  // A failed parse leaves data undefined, so one check covers every mismatch. Fields the schema
  // doesn't know are dropped and do no harm.
  const { data } = frozenFile.safeParse(kept);
  if (!data) throw unreadable();
  const { file, companyName, from, to, headline, items, parameters } = data;
  // In the items table, a kept evaluation is spread over `ready: false`: a kept true wins, a copy
  // without the field gets false, and a null evaluation stays null. itemRow can thus be shared
  // with the live report section.
  return {
    title: `YMM dosyası: ${file.title}`,
    scope: [
      { label: 'Şirket', value: companyName },
      { label: 'Beyanname', value: `${TEBLIG49_VERGI_TURU_ADLARI[file.taxKind]} ${file.year}` },
      { label: 'Dönem', value: `${formatDate(from)} – ${formatDate(to)}` },
    ],
    sections: [
      { type: 'paragraph', text: headline },
      {
        type: 'table',
        heading: 'Kalemler',
        landscape: true,
        columns: ITEM_COLUMNS,
        rows: items.flatMap((one) =>
          itemRow({ ...one, evaluation: one.evaluation && { ready: false, ...one.evaluation } }),
        ),
      },
      {
        type: 'table',
        heading: 'Yasal değerler',
        columns: [
          { key: 'code', label: 'Kod', weight: 3 },
          { key: 'value', label: 'Değer', weight: 1.5 },
          { key: 'validFrom', label: 'Başlangıç', type: 'tarih', weight: 1.2 },
        ],
        rows: parameters.map(({ code, value, validFrom }) => ({
          code,
          value: usedParameterText({ code, value }),
          validFrom,
        })),
      },
    ],
  };
}

/** Whole numbers too large for JSON were kept as text. */
const NUMERIC: readonly (ReportColumnType | undefined)[] = ['para', 'tamsayi'];
/**
 * Turns whole-number text back into a BigInt where the column's type is numeric. In a 'para'
 * column '-1250' becomes -1250n; '12,5' stays text, as does '1250' in a column of another type.
 * Numbers that were kept as numbers pass through unchanged.
 */
function revived(cell: ReportCell, type: ReportColumnType | undefined): ReportCell {
  // A cell may be an object that wraps its value with further properties; only the value is
  // revived and the rest is kept.
  if (typeof cell === 'object' && cell !== null) {
    const value = revived(cell.value, type);
    // Should the inner value come back as an object, null or undefined, the kept one stands, so
    // the wrapper holds a plain value wherever it did before.
    return { ...cell, value: typeof value === 'object' || value === undefined ? cell.value : value };
  }
  return typeof cell === 'string' && NUMERIC.includes(type) && /^-?\d+$/.test(cell) ? BigInt(cell) : cell;
}

/**
 * The type that decides about a cell sits in different places: on each item of a keyValue section,
 * on the column of a table. Other sections hold no typed cells and pass through.
 */
function revivedSection(section: ReportSection): ReportSection {
  if (section.type === 'keyValue')
    return {
      ...section,
      items: section.items.map((one) => ({ ...one, value: revived(one.value, one.type) })),
    };
  if (section.type !== 'table') return section;
  // A cell whose key has no column finds no type here and therefore stays as it was kept.
  const types = new Map(section.columns.map(({ key, type }) => [key, type]));
  const read = (row: Readonly<Record<string, ReportCell>>) =>
    Object.fromEntries(Object.entries(row).map(([key, cell]) => [key, revived(cell, types.get(key))]));
  // Totals are read with the same column types as the rows. The key is added only where totals
  // exist, so a table without them doesn't gain an undefined one.
  return {
    ...section,
    rows: section.rows.map(read),
    ...(section.totals && { totals: read(section.totals) }),
  };
}

/** The program wrote it as a whole document; only its outline is checked. */
const isDocument = (kept: unknown): kept is ReportDocument =>
  z
    .object({
      title: z.string(),
      scope: z.array(z.object({})),
      sections: z.array(z.object({ type: z.string() })),
    })
    .safeParse(kept).success;

/**
 * The two sources were kept in different forms: a file as its detail, which still has to be laid
 * out, a support report as a finished document, which only needs its large numbers back.
 */
function frozenDocument({ sourceTable, resultJson }: CalcSnapshotRow): Omit<ReportDocument, 'code'> {
  const kept = parseJson(resultJson);
  if (sourceTable === YMM_DOSYA_ANLIK_TABLOSU) return documentOfFile(kept);
  // Without this outline check a damaged copy would fail somewhere in the mapping of its sections;
  // here it ends in the message that asks for a new snapshot.
  if (!isDocument(kept)) throw unreadable();
  return { ...kept, sections: kept.sections.map(revivedSection) };
}

/**
 * Both the choices and build go by this list, so what is offered can also be opened, and a
 * snapshot of another table can't be opened by its id. A table added here needs its own reading in
 * frozenDocument if it keeps something other than a whole document.
 */
const FROZEN: readonly string[] = [YMM_DOSYA_ANLIK_TABLOSU, DESTEK_RAPOR_ANLIK_TABLOSU];

export const SNAPSHOT_REPORT: ReportDefinition = {
  code: ANLIK_GORUNTU_REPORT_CODE,
  moduleId: 'tesvik',
  title: 'Anlık görüntü: YMM dosyası ya da destek raporu',
  description: 'Dondurulmuş bir kopya, alındığı gündeki hâliyle. Sonradan değişen kayıtlar onu değiştirmez.',
  permission: 'export',
  // It speaks for itself: no evaluation of today and no data of today belong to it.
  isLetter: true,
  params: [
    {
      key: 'kayit',
      label: 'Anlık görüntü',
      type: 'metin',
      required: true,
      hint: 'YMM Dosyası ya da Destek Raporları ekranındaki anlık görüntülerden biri.',
    },
  ],
  choices: {
    // Lists the snapshots of the companies within the asker's reach. Titles of files are fetched
    // once into a map instead of once per snapshot.
    kayit(asker) {
      const companyIds = companyIdsInReach(asker);
      const files = new Map(listYmmFiles(asker.db, { companyIds }).map(({ id, title }) => [id, title]));
      // The source id is either a file's id, found in the map, or a text whose second part after a
      // colon names the kind of report: 'a:b' is looked up as 'b'. If neither gives a title, the
      // label simply begins with the revision.
      return listNewestSnapshots(asker.db, FROZEN, companyIds).map((copy) => ({
        value: copy.id,
        label: [
          files.get(copy.sourceId) ?? destekRaporTanimi(copy.sourceId.split(':')[1] ?? '')?.title,
          `sürüm ${copy.revision}`,
          copy.company,
          formatDate(copy.createdAt),
        ]
          .filter(Boolean)
          .join(' · '),
      }));
    },
  },
  // Finds the snapshot, checks access, and only then reads its content; the order matters, since
  // the id may come from elsewhere than the choices.
  build(params, ctx) {
    const snapshot = findCalcSnapshot(ctx.db, textParam(params, 'kayit')?.trim() ?? '');
    // An unknown id, a snapshot without a company and one of another table get the same answer, so
    // the message doesn't reveal that some other snapshot exists.
    if (!snapshot?.companyId || !FROZEN.includes(snapshot.sourceTable))
      throw new ZvError('BULUNAMADI', bulunamadiIletisi('Anlık görüntü'));
    // The choices are already limited to companies in reach, but that limits only the list. This
    // check holds for the id that was actually sent.
    ctx.assertCompanyAccess(snapshot.companyId);
    const { revision, createdAt, resultHash, reason } = snapshot;
    const document = frozenDocument(snapshot);
    // The copy's own scope lines come first, then those about the snapshot. The stored hash is
    // printed so that a printout can be matched to its copy; the reason appears only where one was
    // given.
    return {
      ...document,
      code: ANLIK_GORUNTU_REPORT_CODE,
      scope: [
        ...document.scope,
        { label: 'Anlık görüntü', value: `Sürüm ${revision}, ${formatDateTime(createdAt)}` },
        ...(reason ? [{ label: 'Gerekçe', value: reason }] : []),
        { label: 'Özet (SHA-256)', value: resultHash },
      ],
      fileLabel: `sürüm ${revision}`,
    };
  },
};
