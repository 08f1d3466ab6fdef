import type { ModuleId } from '#shared/access/modules.ts';
import type { GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import type { ReportFormat } from '#shared/rapor/formats.ts';
import type { OwnDocument } from '#shared/rapor/own-documents.ts';
import type { ReportParams } from '#shared/rapor/params.ts';
import type { TableReport } from '../table/table-export.ts';

/** What the report window previews and saves. */
export type RaporKaynagi =
  | { tur: 'rapor'; code: string; params: ReportParams; templateId?: string }
  | ({ tur: 'tablo' } & TableReport)
  /** `girdi` is the input of the operation that saves the document, without `openAfter` and `format`. */
  | { tur: 'ozel'; kaynak: OwnDocument; girdi: Readonly<Record<string, unknown>> };

/** One of several reports that a window offers; what it leaves out is the window's own. */
export interface RaporSecenegi {
  code: string;
  baslik: string;
  aciklama?: string;
  params?: ReportParams;
  yorumSecenegi?: boolean;
  formats?: readonly ReportFormat[];
}

export interface RaporPenceresiAyarlari {
  baslik: string;
  kaynak: RaporKaynagi;
  /** All of them when absent. */
  formats?: readonly ReportFormat[];
  varsayilanBicim?: ReportFormat;
  /** The saved file is opened unless this is false. */
  openAfter?: boolean;
  modul?: ModuleId;
  /** Whether the window asks for the program's comments: it does for a registered report unless this is false. */
  yorumSecenegi?: boolean;
  secenekler?: readonly RaporSecenegi[];
  onKaydedildi?(report: GeneratedReport, format: ReportFormat): void;
}
