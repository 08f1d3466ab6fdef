/*
 * Lists a company's official letters and offers editing, closing and two printed papers for each.
 * Stored answers are parsed into letters before they reach the table, and the same letter object
 * then feeds the wizard, the reports and the close action. The wizard and the close action both
 * save through useSaveAnswer, so closing is an ordinary save with another status.
 */
import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { useRaporPenceresi } from '#kit/report/use-rapor-penceresi.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { columnsOf, hasPassed } from '#kit/table/columns-of.tsx';
import { DataTable } from '#kit/table/data-table.tsx';
import { tabloDurumu } from '#kit/table/tablo-durumu.ts';
import type { AuditOverview } from '#shared/contracts/denetim/audit-risk.ts';
import { LETTER_LABELS, LETTER_STATUS_TEXT, readPayload } from '#shared/denetim/audit/answers.ts';
import { AUDIT_LETTER_REPORT_CODE, AUDIT_REPLY_REPORT_CODE } from '#shared/rapor/codes.ts';
import { useApiQuery } from '../../../app/api/hooks.ts';
import type { AuditScope } from '../frame/scope.ts';
import { useSaveAnswer } from '../girdiler/use-save-answer.ts';
import { LetterWizard, type SavedLetter } from './letter-wizard.tsx';

const { text, date, status } = columnsOf<SavedLetter>();
const COLUMNS = [
  text('Konu', ({ subject }) => subject, { wrap: true, givesWay: false }),
  text('Tür', ({ kind }) => LETTER_LABELS[kind]),
  date('Tebliğ', ({ receivedOn }) => receivedOn),
  date('Son gün', ({ dueOn }) => dueOn, {
    // A letter already answered or closed is not marked late, however old its last day is.
    late: (letter) => letter.status === 'acik' && hasPassed(letter.dueOn),
  }),
  status(LETTER_STATUS_TEXT, (letter) => letter.status, 'Durum', {
    acik: 'warning',
    yanitlandi: 'info',
    kapandi: 'success',
  }),
];

/** The letter that is sent, and the office's own file with the findings behind it. */
const PAPERS = [
  { label: 'Yanıt yazısı al', baslik: 'Yanıt yazısı', code: AUDIT_REPLY_REPORT_CODE },
  { label: 'Yanıt dosyası al', baslik: 'Yazı yanıt dosyası', code: AUDIT_LETTER_REPORT_CODE },
];

export function LettersTab({ scope, overview }: { scope: AuditScope; overview: AuditOverview }) {
  const { companyId } = overview;
  const list = useApiQuery('denetim.yanitlar', { companyId, kind: 'yazi' });
  // Null while loading or when the company's inputs hold no value; the wizard then proposes no
  // last day.
  const explanationDays = useApiQuery('denetim.girdiler', scope.target).data?.explanationDays ?? null;
  // Three states: null keeps the wizard shut, an empty object opens it for a new letter, and one
  // with saved opens it for editing. Shutting it unmounts the wizard, so each opening starts from
  // fresh state.
  const [opened, setOpened] = useState<{ saved?: SavedLetter } | null>(null);
  const { ac, pencere } = useRaporPenceresi();
  const { submit } = useSaveAnswer('Yazı kapatıldı.');
  // Sends the whole letter, not just the status, since the payload is stored as one piece. The
  // row's year, id and version go along unchanged.
  const close = (saved: SavedLetter) =>
    submit(() => ({
      companyId,
      periodLabel: saved.periodLabel,
      id: saved.id,
      version: saved.version,
      kind: 'yazi',
      payload: { ...saved, status: 'kapandi' },
    }));
  const { reasonFor } = usePermission();
  const disabledReason = reasonFor('edit', 'uyum');
  // Stays undefined until the list arrives. A row whose payload cannot be read as a letter is left
  // out, as flatMap drops the empty array. The row's id, version and year are spread last, so they
  // win over any such keys in the payload.
  const letters = list.data?.flatMap(({ id, version, periodLabel, payload }) => {
    const letter = readPayload('yazi', payload);
    return letter ? { ...letter, id, version, periodLabel } : [];
  });
  return (
    <>
      <DataTable
        caption="Yazılar ve savunma"
        storageKey="uyum.denetim-yazilari"
        exportCompanyIds={[companyId]}
        data={letters}
        columns={COLUMNS}
        getRowId={({ id }) => id}
        {...tabloDurumu(list)}
        actions={
          <ActionButton size="sm" permission="create" module="uyum" onClick={() => setOpened({})}>
            <PlusIcon />
            Yazı kaydet
          </ActionButton>
        }
        onRowOpen={(saved) => setOpened({ saved })}
        rowActions={(saved) => [
          { label: 'Düzenle', disabledReason, onSelect: () => setOpened({ saved }) },
          ...PAPERS.map(({ label, baslik, code }) => ({
            label,
            disabledReason: reasonFor('export', 'rapor'),
            // The comment option is off for the reply letter, which is sent out, and on for the
            // office's own file.
            onSelect: () =>
              ac({
                baslik,
                yorumSecenegi: code !== AUDIT_REPLY_REPORT_CODE,
                kaynak: { tur: 'rapor', code, params: { sirket: companyId, yazi: saved.id } },
              }),
          })),
          {
            label: 'Yazıyı kapat',
            disabledReason,
            disabled: saved.status === 'kapandi',
            // Saves at once, without a dialog; the item is disabled once the letter is closed.
            onSelect: () => close(saved),
          },
        ]}
        emptyState={
          <EmptyState
            compact
            title="Kayıtlı yazı yok"
            description="Bilgi isteme veya izaha davet yazısı geldiğinde “Yazı kaydet” ile son gününü izleyin."
          />
        }
      />
      {opened && (
        <LetterWizard
          overview={overview}
          saved={opened.saved}
          explanationDays={explanationDays}
          onClose={() => setOpened(null)}
        />
      )}
      {pencere}
    </>
  );
}
