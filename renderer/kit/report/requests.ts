/*
 * Works out what a report window shows and which operation saves it. `chosenReport` comes first:
 * it applies the chosen option and the comments switch to the settings. The source it returns has
 * the same type as the one it got, so either request builder can take it.
 */
import type { OperationInput } from '#shared/contracts/registry.ts';
import { REPORT_FORMATS, type ReportFormat } from '#shared/rapor/formats.ts';
import { ownDocumentInput, REPORT_PREVIEW_OWN_PROCEDURES, takesFormat } from '#shared/rapor/own-documents.ts';
import { REPORT_COMMENTS_PARAM } from '#shared/rapor/params.ts';
import type { RaporKaynagi, RaporPenceresiAyarlari, RaporSecenegi } from './settings.ts';

export const onizlemeIstegi = (kaynak: RaporKaynagi, tam: boolean): OperationInput<'rapor.preview'> => ({
  ...kaynak,
  tam,
});

/** Each of these operations answers with a `ReportOutput`. */
export interface UretimIstegi {
  name: string;
  input: object;
}

/**
 * The preview sends `tur` along in its input; here `tur` selects the operation and is left out of
 * the input for reports and tables.
 */
export function uretimIstegi(kaynak: RaporKaynagi, format: ReportFormat, openAfter: boolean): UretimIstegi {
  if (kaynak.tur === 'ozel')
    return {
      name: REPORT_PREVIEW_OWN_PROCEDURES[kaynak.kaynak],
      input: ownDocumentInput(kaynak.kaynak, kaynak.girdi, format, openAfter),
    };
  if (kaynak.tur === 'rapor') {
    const { tur: _, ...report } = kaynak;
    return { name: 'rapor.generate', input: { ...report, format, openAfter } };
  }
  const { tur: _, ...table } = kaynak;
  return { name: 'rapor.exportTable', input: { ...table, format, openAfter } };
}

/** What the window shows and saves after the user's choices. */
export function chosenReport(
  settings: RaporPenceresiAyarlari,
  option: RaporSecenegi | undefined,
  withComments: boolean,
): { kaynak: RaporKaynagi; formats: readonly ReportFormat[]; offersComments: boolean } {
  const { kaynak } = settings;
  const formats = option?.formats ?? settings.formats ?? REPORT_FORMATS;
  // An own document whose operation takes no format is offered as PDF only, whatever the settings
  // list.
  if (kaynak.tur === 'ozel' && !takesFormat(kaynak.kaynak))
    return { kaynak, formats: ['pdf'], offersComments: false };
  if (kaynak.tur !== 'rapor') return { kaynak, formats, offersComments: false };
  const offersComments = option?.yorumSecenegi ?? settings.yorumSecenegi ?? true;
  // An option's params replace the window's as a whole; the two aren't merged. The comments key is
  // added only when the choice is offered and switched off; in the other cases `false` is spread,
  // which adds nothing.
  const params = {
    ...(option?.params ?? kaynak.params),
    ...(offersComments && !withComments && { [REPORT_COMMENTS_PARAM]: 'hayir' }),
  };
  return { kaynak: { ...kaynak, code: option?.code ?? kaynak.code, params }, formats, offersComments };
}
