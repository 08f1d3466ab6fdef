/*
 * Collects parameters, format and template for one report and hands them to the report window,
 * which takes over from there. The card first settles whether there is a report and whether it is
 * locked; only an open one gets the form. The form keeps its own state from mounting on, checks
 * the parameters on submit, and passes the parent's onSaved along, so that the window can announce
 * the saved report.
 */
import { FileTextIcon } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { useFieldIssues } from '#kit/messages/use-field-issues.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { LastReport } from '#kit/report/saved-reports.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { readStored, writeStored } from '#kit/stored.ts';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import { useAppContext } from '#renderer/app/context/app-context.ts';
import type { CatalogReport, GeneratedReport } from '#shared/contracts/rapor/rapor.ts';
import { REPORT_FORMAT_LABELS, type ReportFormat } from '#shared/rapor/formats.ts';
import { normalizeReportParams } from '#shared/rapor/normalize-params.ts';
import { initialValues } from '../fields/params.ts';
import { AUTO_TEMPLATE, TemplateSelect } from '../fields/report-fields.tsx';
import { ReportParamsForm } from '../fields/report-params-form.tsx';

const OPEN_AFTER_KEY = 'zv.rapor.ac';

interface Props {
  report: CatalogReport | undefined;
  last: GeneratedReport | undefined;
  onSaved(report: GeneratedReport): void;
}

/** Prepares the request for the chosen report; the report window does the rest. */
export function ReportRequestCard({ report, last, onSaved }: Props) {
  // The form's hooks sit in RequestForm and not here, so this early return cannot change the order
  // of hooks between renders.
  if (!report)
    return (
      <EmptyState
        icon={FileTextIcon}
        title="Bir rapor seçin"
        description="Soldaki listeden seçtiğiniz raporun parametreleri burada açılır."
        className="h-104 content-center"
      />
    );
  // A locked report shows its reason in place of the form, yet the last saved report remains
  // visible below.
  return (
    <Card title={report.title} description={report.description} className="min-h-104">
      {report.lockedReason ? (
        <Notice tone="warning">{report.lockedReason}</Notice>
      ) : (
        <RequestForm {...{ report, onSaved }} />
      )}
      {last && (
        <div className="grid grid-cols-1 border-t pt-3 text-sm">
          <LastReport report={last} />
        </div>
      )}
    </Card>
  );
}

function RequestForm({ report, onSaved }: Pick<Props, 'onSaved'> & { report: CatalogReport }) {
  const { code, title, formats, params: specs } = report;
  const { company, periodId } = useAppContext();
  const { data: defaults } = useApiQuery('rapor.settingsGet', {});
  // Read once, on mounting. A later change of company or period reaches the form only because the
  // parent changes the card's key.
  const [params, setParams] = useState(() => initialValues(specs, company?.id ?? null, periodId));
  // Stays undefined until the user picks a format, so a default that arrives late still takes
  // effect.
  const [wanted, setWanted] = useState<ReportFormat>();
  const [template, setTemplate] = useState(AUTO_TEMPLATE);
  const [openAfter, setOpenAfter] = useState(() =>
    readStored(OPEN_AFTER_KEY, true, (value) => typeof value === 'boolean'),
  );
  const { errorOf, clear, refuse } = useFieldIssues();
  const { ac, pencere } = useRaporPenceresi();
  // The user's pick comes first, then the default from the settings, but only if this report
  // offers it. Otherwise the report's first format is taken, with 'pdf' as the last resort when it
  // lists none.
  const format = formats.find((one) => one === (wanted ?? defaults?.defaultFormat)) ?? formats[0] ?? 'pdf';

  function submit(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    clear();
    // The result is dropped, since the call serves only to throw on bad values. Issues of an
    // earlier attempt are cleared beforehand, so a corrected field does not keep its message.
    try {
      // What is wrong is told at its field, before a window covers it.
      normalizeReportParams(specs, params, { today: new Date() });
    } catch (error) {
      return refuse(error);
    }
    // The marker for the automatic choice is no template id and must not be sent as one.
    const templateId = template === AUTO_TEMPLATE ? undefined : template;
    // The params go over as entered, not in the normalised form that the check produced.
    ac({
      baslik: title,
      kaynak: { tur: 'rapor', code, params, templateId },
      formats,
      varsayilanBicim: format,
      openAfter,
      modul: 'rapor',
      // The form above has asked.
      yorumSecenegi: false,
      onKaydedildi: onSaved,
    });
  }
  const keepOpenAfter = (open: boolean) => {
    // Stored for later forms and set for this one; the checkbox follows the state.
    writeStored(OPEN_AFTER_KEY, open);
    setOpenAfter(open);
  };
  // The window is rendered beside the form and not inside it, so a submit within the window does
  // not bubble up to this form's handler.
  return (
    <>
      <form noValidate onSubmit={submit} className="grid grid-cols-2 gap-3">
        <ReportParamsForm specs={specs} values={params} onChange={setParams} errorOf={errorOf} />
        <ChoiceField
          label="Biçim"
          values={formats}
          labels={REPORT_FORMAT_LABELS}
          value={format}
          onChange={setWanted}
          className="col-start-1"
        />
        <TemplateSelect reportCode={code} value={template} onChange={setTemplate} />
        <div className="col-span-full flex flex-wrap items-center justify-between gap-3 pt-1">
          <CheckField label="Kaydedince dosyayı aç" checked={openAfter} onChange={keepOpenAfter} />
          <ActionButton type="submit" permission="export" module="rapor" aria-haspopup="dialog">
            Ön izle ve kaydet
          </ActionButton>
        </div>
      </form>
      {pencere}
    </>
  );
}
