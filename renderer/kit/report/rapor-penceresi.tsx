/*
 * Keeps the user's choices of report, format and comments, and derives from them on each render
 * the one source that is both previewed and saved. `chosenReport` merges the choices with the
 * caller's settings; its `kaynak` goes to `Preview` and to `uret`, so the page on screen and the
 * file can't come from different choices. Nothing derived is kept in state, so a new option or a
 * cleared checkbox takes effect in both at once.
 */
import { useState } from 'react';
import { REPORT_FORMAT_LABELS } from '#shared/rapor/formats.ts';
import { YORUM_PARAM } from '#shared/rapor/params.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { ActionButton } from '../page/action-button.tsx';
import { Checkbox } from '../primitives/choice.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '../primitives/dialog.tsx';
import { Label } from '../primitives/input.tsx';
import { FormatChoice, ReportChoice } from './choices.tsx';
import { Preview } from './preview.tsx';
import { chosenReport } from './requests.ts';
import { LastReport, RecentReports } from './saved-reports.tsx';
import type { RaporPenceresiAyarlari } from './settings.ts';
import { useSaveReport } from './use-save-report.ts';

interface Props extends RaporPenceresiAyarlari {
  open: boolean;
  onOpenChange(open: boolean): void;
}

/** Shows a report or a table as its file will hold it, and saves it. Screens open it with `useRaporPenceresi`. */
export function RaporPenceresi({ open, onOpenChange, ...settings }: Props) {
  const { baslik, secenekler, varsayilanBicim, modul = 'rapor' } = settings;
  // Starts at the first option, which thereby takes precedence over the window's own source.
  // Without options the lookup gives undefined and `chosenReport` falls back to the settings.
  const [optionIndex, setOptionIndex] = useState(0);
  // Stays undefined until the user picks a format, unless the caller names one. That gap lets the
  // stored default through when its query answers, without overwriting a choice made in the
  // meantime.
  const [wantedFormat, setWantedFormat] = useState(varsayilanBicim);
  // Asked only when the caller names no format, since the answer wouldn't be used otherwise.
  const defaults = useApiQuery('rapor.settingsGet', {}, { enabled: !varsayilanBicim });
  const [withComments, setWithComments] = useState(true);
  const { uret, busyFormat, last } = useSaveReport(settings);

  const { kaynak, formats, offersComments } = chosenReport(settings, secenekler?.[optionIndex], withComments);
  // The wish is kept apart from what the report allows. With 'html' wanted and only ['pdf']
  // allowed, `find` gives undefined and 'pdf' is taken; `wantedFormat` is still 'html' and counts
  // again once an option allows it. The last 'pdf' covers an empty list.
  const format =
    formats.find((one) => one === (wantedFormat ?? defaults.data?.defaultFormat)) ?? formats[0] ?? 'pdf';
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        data-pencere="rapor-al"
        className="flex h-[calc(100vh-2rem)] max-w-[min(90rem,calc(100vw-2rem))] flex-col gap-0 overflow-hidden p-0"
      >
        <DialogHeader className="border-b px-4 py-4 pr-14">
          <DialogTitle>{baslik}</DialogTitle>
          <DialogDescription className="sr-only">
            Ön izlemeyi inceleyin, biçimi seçip kaydedin.
          </DialogDescription>
        </DialogHeader>
        <div className="flex min-h-0 flex-1">
          <div className="flex w-68 shrink-0 flex-col border-r text-sm">
            <div className="grid flex-1 grid-cols-1 content-start gap-4 overflow-y-auto p-4">
              {secenekler && (
                <ReportChoice options={secenekler} index={optionIndex} onChange={setOptionIndex} />
              )}
              <FormatChoice
                formats={formats}
                format={format}
                busyFormat={busyFormat}
                module={modul}
                onChange={setWantedFormat}
                onSave={(chosen) => {
                  // Saving straight from the list also selects that format, so the footer button
                  // names it afterwards. `chosen` is passed on directly because `format` keeps its
                  // old value until the next render.
                  setWantedFormat(chosen);
                  void uret(kaynak, chosen);
                }}
              />
              {offersComments && (
                <Label className="flex items-center gap-2 font-normal">
                  <Checkbox
                    data-testid="rapor-al-yorumlar"
                    checked={withComments}
                    onCheckedChange={(state) => setWithComments(state === true)}
                  />
                  {YORUM_PARAM.label}
                </Label>
              )}
              {kaynak.tur === 'rapor' && <RecentReports code={kaynak.code} params={kaynak.params} />}
            </div>
            {/* At the left: the messages of the window come up at the right and would cover the button. */}
            <footer className="grid grid-cols-1 gap-2 border-t px-4 py-3">
              {last && <LastReport report={last} />}
              <ActionButton
                permission="export"
                module={modul}
                data-testid="rapor-al-olustur"
                // Still focusable, so that the keyboard's place is kept while the file is written.
                aria-disabled={busyFormat !== null}
                onClick={() => void uret(kaynak, format)}
              >
                {busyFormat ? 'Kaydediliyor…' : `${REPORT_FORMAT_LABELS[format]} olarak kaydet`}
              </ActionButton>
            </footer>
          </div>
          <Preview kaynak={kaynak} onEscape={() => onOpenChange(false)} />
        </div>
      </DialogContent>
    </Dialog>
  );
}
