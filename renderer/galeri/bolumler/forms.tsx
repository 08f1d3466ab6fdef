/*
 * Shows drawers, side sheets, windows, confirmation dialogs and toasts, each opened by a button.
 * One state value in FormSamples names the open overlay, and the frame helper turns it into the
 * open and onOpenChange props that each overlay receives. The reason dialog is the exception:
 * useReasonAction manages it and supplies the element to render. The save and archive actions are
 * empty async functions, so the flows can be walked through without changing any data.
 */
import { useState } from 'react';
import { TextField } from '#kit/fields/controlled-fields.tsx';
import { RecordFormDrawer, type RecordFormField } from '#kit/form/record-form-drawer.tsx';
import { SideSheet } from '#kit/form/side-sheet.tsx';
import { WideDialog } from '#kit/form/wide-dialog.tsx';
import { notifyError, notifyInfo, notifySuccess } from '#kit/messages/toasts.ts';
import { Button } from '#kit/primitives/button.tsx';
import { ConfirmDialog } from '#kit/record/alert-dialog.tsx';
import { ConflictDialog } from '#kit/record/conflict-dialog.tsx';
import { useReasonAction } from '#kit/record/use-reason-action.tsx';
import { PencereCercevesi } from '#kit/window/pencere-cercevesi.tsx';
import { PencereFormKabugu } from '#kit/window/pencere-form-kabugu.tsx';
import { ZvError } from '#shared/errors/zv-error.ts';
import { Demo } from '../demo.tsx';

/**
 * The keys tie three places together: the field list, the starting values in EMPTY and the values
 * handed to build. The amount field appears only while kind is 'hibe', so it is hidden at first
 * because EMPTY starts kind as ''.
 */
const FIELDS: readonly RecordFormField[] = [
  { key: 'title', label: 'Destek adı', kind: 'text', required: true, wide: true },
  {
    key: 'kind',
    label: 'Tür',
    kind: 'select',
    emptyLabel: 'Belirtilmedi',
    options: [{ value: 'hibe', label: 'Hibe' }],
  },
  { key: 'amount', label: 'Tutar', kind: 'money', visibleWhen: ({ kind }) => kind === 'hibe' },
  { key: 'date', label: 'Karar tarihi', kind: 'date' },
  { key: 'paid', label: 'Ödendi', kind: 'check', hint: 'Banka hareketi görüldüyse işaretleyin.' },
  { key: 'note', label: 'Not', kind: 'textarea', wide: true },
];
/**
 * Holds one starting value for each key in FIELDS. The check field starts as a boolean, the others
 * as empty strings. An empty kind corresponds to no option having been picked.
 */
const EMPTY = { title: '', kind: '', amount: '', date: '', paid: false, note: '' };

/**
 * One name per overlay driven by the opened state. A new overlay needs its name added here before
 * frame or setOpened will accept it.
 */
type Opened = 'cekmece' | 'yan' | 'pencere' | 'genis' | 'onay' | 'cakisma';

export function FormSamples() {
  // A single value instead of one flag per overlay means that at most one of them can be open;
  // null means none is.
  const [opened, setOpened] = useState<Opened | null>(null);
  // Builds the props that are spread into an overlay. With opened at 'yan', frame('yan') gives
  // open: true and every other name gives open: false.
  const frame = (name: Opened) => ({
    open: opened === name,
    // An overlay that reports true stores its own name, and one that reports false resets the
    // state to null. Closing by any route inside the overlay thus ends in the same state.
    onOpenChange: (open: boolean) => setOpened(open ? name : null),
  });
  // The type argument is the kind of item being asked about, here a plain name. archive.ask('Ada
  // Ticaret A.Ş.') passes it in, and title builds the question from it. The hook's dialog element
  // must be rendered, which is why archive.dialog stands at the end of the markup.
  const archive = useReasonAction<string>({
    title: (name) => `${name} arşive alınsın mı?`,
    success: 'Arşive alındı.',
    // Resolves at once without doing anything, so the action counts as successful.
    run: async () => {},
  });
  // In the drawer, build either returns a payload with empty errors or only an error for title: ''
  // yields the message, while any non-empty title yields { title }. The other fields are not
  // copied into the payload. The conflict dialog gets one field that differs (name) and one that
  // is equal on both sides (city), and notifyError receives an error object rather than finished
  // text.
  return (
    <div className="grid gap-5 xl:grid-cols-2">
      <Demo title="RecordFormDrawer, SideSheet, PencereCercevesi, WideDialog">
        <div className="flex flex-wrap gap-3">
          <Button onClick={() => setOpened('cekmece')}>Çekmece</Button>
          <Button variant="outline" onClick={() => setOpened('yan')}>
            Yan sayfa
          </Button>
          <Button variant="outline" onClick={() => setOpened('pencere')}>
            Pencere
          </Button>
          <Button variant="outline" onClick={() => setOpened('genis')}>
            Geniş pencere
          </Button>
        </div>
      </Demo>
      <Demo title="ConfirmDialog, ReasonDialog, ConflictDialog">
        <div className="flex flex-wrap gap-3">
          <Button variant="outline" onClick={() => setOpened('onay')}>
            Onay
          </Button>
          <Button variant="outline" onClick={() => archive.ask('Ada Ticaret A.Ş.')}>
            Gerekçe
          </Button>
          <Button variant="outline" onClick={() => setOpened('cakisma')}>
            Çakışma
          </Button>
        </div>
      </Demo>
      <Demo title="notifySuccess, notifyInfo, notifyError">
        <div className="flex flex-wrap gap-3">
          <Button
            variant="outline"
            onClick={() => notifySuccess('Görev eklendi.', { label: 'Görevleri aç', run: () => {} })}
          >
            Başarı
          </Button>
          <Button variant="outline" onClick={() => notifyInfo('Kaydetme iptal edildi; dosya oluşturulmadı.')}>
            Bilgi
          </Button>
          <Button variant="outline" onClick={() => notifyError(new ZvError('YETKI_YOK'))}>
            Hata
          </Button>
        </div>
      </Demo>
      <RecordFormDrawer
        {...frame('cekmece')}
        title="Destek ekle"
        description="Başvurduğunuz ya da aldığınız desteği yazın."
        context="Proje: Yeni üretim hattı"
        initial={EMPTY}
        fields={FIELDS}
        successMessage="Destek kaydedildi."
        build={({ title }) =>
          title ? { errors: {}, payload: { title } } : { errors: { title: 'Destek adını yazın.' } }
        }
        mutate={async () => {}}
      />
      <SideSheet {...frame('yan')} title="Bulgu" description="Kayıttan sapan tutarlar">
        <p>Yan sayfa, ekranı terk etmeden ayrıntı gösterir.</p>
      </SideSheet>
      <SampleWindow {...frame('pencere')} />
      <WideDialog
        dirty={false}
        {...frame('genis')}
        title="Geniş pencere"
        description="Tablolar ve yan yana metinler için."
      >
        <p>İçerik pencereye sığmazsa kendi içinde kayar.</p>
      </WideDialog>
      <ConfirmDialog
        {...frame('onay')}
        title="Oturumlar kapatılsın mı?"
        description="Diğer cihazlardaki oturumlarınız kapanır."
        onConfirm={() => notifySuccess('Oturumlar kapatıldı.')}
      />
      <ConflictDialog
        {...frame('cakisma')}
        labels={{ name: 'Unvan', city: 'İl' }}
        attempted={{ name: 'Ada Ticaret A.Ş.', city: 'İzmir' }}
        current={{ name: 'Ada Ticaret ve Sanayi A.Ş.', city: 'İzmir' }}
        onReload={() => {}}
      />
      {archive.dialog}
    </div>
  );
}

/**
 * Combines the window frame with a form shell inside it, and both get the same onOpenChange, so
 * either can close the window. A non-empty name does two things: it marks the form dirty and
 * removes the reason that blocks submitting. Submitting only closes the window.
 */
function SampleWindow({ open, onOpenChange }: { open: boolean; onOpenChange(open: boolean): void }) {
  // FormSamples renders this component even while the window is closed, so the state lives on and
  // a typed name is still there when it is reopened.
  const [name, setName] = useState('');
  // The step index is fixed at 0, so the first of the three steps stays current.
  return (
    <PencereCercevesi
      open={open}
      onOpenChange={onOpenChange}
      title="Yeni şirket"
      description="Boyutu köşesinden ya da ok tuşlarıyla değişir."
      steps={['Şirket', 'Dönem', 'Özet']}
      current={0}
      stepsLabel="Şirket ekleme adımları"
      boyutAnahtari="galeri"
    >
      <PencereFormKabugu
        context="Grup: Ada Holding"
        dirty={name !== ''}
        submitting={false}
        submitDisabledReason={name ? null : 'Önce unvanı yazın.'}
        onSubmit={() => onOpenChange(false)}
        onOpenChange={onOpenChange}
      >
        <TextField label="Unvan" required value={name} onChange={setName} />
      </PencereFormKabugu>
    </PencereCercevesi>
  );
}
