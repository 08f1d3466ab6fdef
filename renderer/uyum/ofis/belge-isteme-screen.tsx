/*
 * Lists the documents awaited from clients and, below them, the letters that ask for them. One
 * query gives both the lines and the ready drafts, and its view also feeds the forms, so adding
 * and editing wait until it has arrived. A letter leaves the page either through the clipboard or
 * as a mail draft that is asked for over the API.
 */
import { CopyIcon, MailIcon } from 'lucide-react';
import { Card } from '#kit/fields/card.tsx';
import { Notice } from '#kit/form/notice.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import type { Addition } from '#kit/record/record-section.tsx';
import { columnsOf } from '#kit/table/columns-of.tsx';
import { copyWithTextarea } from '#kit/window/copy-with-textarea.ts';
import type { BelgeIstemeView } from '#shared/contracts/takvim/ofis-views.ts';
import { OFIS_DOC_CHANNEL_LABELS, OFIS_DOC_STATE_LABELS } from '#shared/takvim/ofis/vocabulary.ts';
import { useApiMutation, useApiQuery } from '../../app/api/hooks.ts';
import { ArchiveSwitch } from '../../app/context/archive-switch.tsx';
import { docForm } from './forms.ts';
import { OfisPage, useOfis } from './frame.tsx';
import { noClientReason, OfisSection } from './section.tsx';

/**
 * A row wraps the stored record as `line`; the client's name, the lateness and the title of the
 * linked work stand beside it.
 */
const column = columnsOf<BelgeIstemeView['lines'][number]>();
/**
 * A line without a channel keeps its empty value instead of being looked up among the labels.
 */
const COLUMNS = [
  column.text('Mükellef', (row) => row.companyName),
  column.text('Belge', ({ line }) => line.title),
  column.text('Dönem', ({ line }) => line.periodLabel),
  column.status(OFIS_DOC_STATE_LABELS, ({ line }) => line.state),
  column.date('En geç', ({ line }) => line.neededBy, { late: (row) => row.late }),
  column.date('İletildi', ({ line }) => line.requestedOn, { givesWay: true }),
  column.text('Kanal', ({ line }) => line.requestedChannel && OFIS_DOC_CHANNEL_LABELS[line.requestedChannel]),
  column.date('Alındı', ({ line }) => line.receivedOn, { givesWay: true }),
  column.text('Dönem işi', (row) => row.workTitle),
];

/**
 * The mail request carries just the company and the period, not the text shown here, whereas
 * copying takes exactly the subject and body on the card.
 */
function Letter({ companyId, periodLabel, companyEmail, subject, body }: BelgeIstemeView['drafts'][number]) {
  const mail = useApiMutation('ofis.belgePostasi', { onError: notifyError });
  // Subject and body are parted by a blank line. The copy reports success as a plain truth value,
  // and on failure the user is told to select the text, which the paragraph below allows.
  const copy = () =>
    copyWithTextarea(`${subject}\n\n${body}`, document.body)
      ? notifySuccess('Metin panoya kopyalandı.')
      : notifyInfo('Metin kopyalanamadı; seçip elle kopyalayın.');
  return (
    <Card
      title={subject}
      description={companyEmail ?? 'Şirket kartında e-posta adresi yok; alıcıyı posta programında yazın.'}
      actions={
        <>
          <Button variant="outline" size="sm" onClick={copy}>
            <CopyIcon />
            Kopyala
          </Button>
          <ActionButton
            variant="outline"
            size="sm"
            permission="export"
            module="uyum"
            disabled={mail.isPending}
            onClick={() => mail.mutate({ companyId, periodLabel })}
          >
            <MailIcon />
            E-posta taslağı aç
          </ActionButton>
        </>
      }
    >
      <p className="select-text whitespace-pre-line text-sm">{body}</p>
    </Card>
  );
}

/**
 * Filters and open forms are kept by useOfis; its input is passed to the query as it is.
 */
export function BelgeIstemePage() {
  const ofis = useOfis();
  const query = useApiQuery('ofis.belgeIsteme', ofis.input);
  const view = query.data;
  const add: Addition = {
    label: 'Belge isteği ekle',
    disabledReason: noClientReason(view),
    // Without a view there are no clients to offer, so a run before the data arrives does nothing.
    run: () => view && ofis.open(docForm(view)),
  };
  // The rows have no actions until the view is there, because docForm needs its clients and works.
  // The sending note appears only together with at least one draft. Each letter is keyed by the
  // first line it asks for, so two drafts must not begin with the same line.
  return (
    <OfisPage
      ofis={ofis}
      add={add}
      query={query}
      kimlik="belge-isteme"
      title="Belge İsteme"
      description="Mükelleflerden beklenen belgeler ve onlara iletilecek istek metinleri."
    >
      <OfisSection
        title="İstenen belgeler"
        toolbar={<ArchiveSwitch />}
        storageKey="uyum.ofis-belgeler"
        query={query}
        data={view?.lines}
        columns={COLUMNS}
        recordOf={({ line }) => line}
        add={add}
        addInHead
        empty="Beklediğiniz belgeleri ekleyin; istek metni bunlardan hazırlanır."
        rowActions={({ line }) =>
          view
            ? [
                ofis.formAction('Düzenle', line, () => docForm(view, line)),
                ofis.statusAction(line, 'belge', line.title),
              ]
            : []
        }
      />
      {view && view.drafts.length > 0 && <Notice>{view.sendNote}</Notice>}
      {view?.drafts.map((draft) => (
        <Letter key={draft.lineIds[0]} {...draft} />
      ))}
    </OfisPage>
  );
}
