/*
 * Takes a document from picking through the choice of its type into the flow that loads it. The
 * stage isn't stored but derived: without a flow it depends on whether a file was picked, and with
 * a flow on whether the analysis is finished. A picked file, one opened with the program and
 * balances typed by hand enter at different points but end in the same flow component. The main
 * process holds the picked file, so leaving the screen has to release it.
 */
import { FileUpIcon, PencilIcon } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { mayLeave } from '#kit/form/open-forms.ts';
import { notifyError } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { useAuth } from '#kit/session/auth.ts';
import { usePermission } from '#kit/session/permission.ts';
import {
  BELGE_TURLERI,
  BELGE_TURU_TANIMLARI,
  type BelgeTuru,
  belgeTuruAkisKimligi,
} from '#shared/belge/turler.ts';
import type { BelgeSecimi } from '#shared/contracts/belge/veri-belge.ts';
import { call } from '../../app/api/call.ts';
import { useApiMutation, useZvEvent } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { useBaglam } from '../../app/context/screen-context.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { isFilled, useTypedBalances } from '../mizan/typed-rows.ts';
import { AdimSeridi } from './adim-seridi.tsx';
import { baslangicTuru, turErisilebilir, turSecenekleri } from './document-types.ts';
import { BelgeAkisi, KayitliBelgeler } from './flows.tsx';
import { belgeYukleSeridi } from './page-summary.ts';
import { TypeChoice } from './type-choice.tsx';

/** The one door through which documents of a company come into the program. */
export function BelgeYuklePage() {
  const { companyId } = useBaglam();
  // The key mounts everything anew when the company changes. The picked file, its type and the
  // running flow are dropped with the old instance, whose cleanup releases the held file.
  return <DocumentUpload key={companyId} companyId={companyId} />;
}

function DocumentUpload({ companyId }: { companyId: string | undefined }) {
  const { company, period } = useAppContext();
  const { canModule, reasonFor } = usePermission();
  const [{ tur: requested, sekme }] = useUrlFilters();
  const [secim, setSecim] = useState<BelgeSecimi | null>(null);
  const [{ rows: typedRows }] = useTypedBalances();
  // Has no setter, so the answer of the first render stands. Coming back with rows already filled
  // resumes the typed entry, while rows filled later don't switch a running file flow.
  const [typing] = useState(sekme === 'elle' || typedRows.some(isFilled));
  const [tur, setTur] = useState<BelgeTuru | null>(typing ? 'mizan' : null);
  const [flow, setFlow] = useState<'dosya' | 'elle' | null>(typing ? 'elle' : null);
  const [flowPeriod, setFlowPeriod] = useState<string>();
  const [analysed, setAnalysed] = useState(false);
  const held = useHeldFile();

  const pick = useApiMutation('veriBelge.sec', {
    async onSuccess(answer) {
      if (answer.status !== 'ok') return;
      // Set before the first await, so that leaving the screen while open forms are still being
      // asked releases the file too.
      held.current = true;
      // Has to come before the state below is reset, while the old flow and its forms are still
      // mounted.
      await mayLeave('dosya');
      const first = baslangicTuru(
        answer,
        BELGE_TURLERI.find((known) => known === requested),
      );
      setSecim(answer);
      setFlowPeriod(undefined);
      // A type the user may not load isn't preselected. The file stays picked and the type step
      // opens without a choice.
      setTur(first && turErisilebilir(first, canModule) ? first : null);
      setFlow(null);
      setAnalysed(false);
    },
    onError: notifyError,
  });
  /** What was opened with the program is here without being asked for. */
  const locked = useAuth().status?.locked ?? false;
  // An effect event reads the company, lock and permission of the latest render, so the effect can
  // depend on the lock alone without seeing old values.
  const takeOpened = useEffectEvent(() => {
    // Goes through the same mutation as the button. An answer other than ok returns early there,
    // so having nothing to take leaves the screen as it was.
    if (companyId && !locked && !reasonFor('import')) pick.mutate({ companyId, acilan: true });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was opened behind the lock is taken after it
  useEffect(() => takeOpened(), [locked]);
  useZvEvent('file.opened', takeOpened);
  // The flow starts after the main process has accepted the type; on an error the user stays at
  // the type step.
  const confirm = useApiMutation('veriBelge.turSec', {
    onSuccess: () => setFlow('dosya'),
    onError: notifyError,
  });

  /** The file goes along to the flow of its real type. Where it is kept no longer, that flow asks for it. */
  const changeType = (next: BelgeTuru) => {
    // The type changes in finally, whether or not the call succeeds, and a failure isn't reported.
    call('veriBelge.turSec', { tur: next })
      .catch(() => {})
      .finally(() => setTur(next));
  };
  // Returns to the empty state without touching the held flag, so leaving the screen still asks
  // for the release.
  const startOver = () => {
    setSecim(null);
    setFlowPeriod(undefined);
    setTur(null);
    setFlow(null);
    setAnalysed(false);
  };
  // Skips the picking and type steps: no file is involved, and typed balances can only be a mizan.
  const typeIn = () => {
    setTur('mizan');
    setFlow('elle');
  };

  const asama = analysed ? 'bitti' : 'akis';
  // The flow is looked at first because typed entry has one without a picked file. For example,
  // secim null with flow 'elle' gives 'akis', not 'dosya-yok'.
  const durum = flow ? asama : secim ? 'tur-secimi' : 'dosya-yok';
  // The period reported by the flow wins while a flow runs, as it may differ from the one in the
  // top bar; until it reports one, the top bar's label is shown.
  const girdi = belgeYukleSeridi({
    sirket: companyId && company?.name,
    donem: (flow && flowPeriod) || period?.label,
    durum,
    turAdi: tur ? BELGE_TURU_TANIMLARI[tur].ad : undefined,
    mizanAkisi: tur !== null && belgeTuruAkisKimligi(tur) === 'analizYukleme.dosyaAc',
  });
  const pickButton = (label: string, variant: 'default' | 'outline') => (
    <ActionButton
      variant={variant}
      permission="import"
      disabledReason={pick.isPending ? 'Dosya seçiliyor…' : null}
      onClick={() => companyId && pick.mutate({ companyId })}
    >
      <FileUpIcon />
      {label}
    </ActionButton>
  );
  return (
    <div className="grid max-w-6xl gap-5">
      <PageHeader
        title="Belge yükle"
        description={
          flow
            ? undefined
            : 'Mizan, bilanço, gelir tablosu, beyanname ya da e-Fatura listesini seçin; program tanır, siz denetlersiniz.'
        }
        ozet={{ girdi }}
        actions={durum !== 'dosya-yok' && pickButton('Başka dosya seç', 'outline')}
      />
      {companyId ? (
        <>
          {/* A flow shows its own steps. */}
          {!flow && <AdimSeridi etkin={secim ? 1 : 0} />}
          {durum === 'dosya-yok' && (
            <EmptyState
              icon={FileUpIcon}
              title="Yüklenecek belgeyi seçin"
              description="Excel, CSV veya PDF. Dosyanız yoksa hesap bakiyelerini elle yazabilirsiniz."
              action={
                <div className="flex flex-wrap justify-center gap-2">
                  {pickButton('Dosya seç', 'default')}
                  <ActionButton variant="outline" permission="import" module="analiz" onClick={typeIn}>
                    <PencilIcon />
                    Mizanı elle gir
                  </ActionButton>
                </div>
              }
            />
          )}
          {durum === 'dosya-yok' && <KayitliBelgeler companyId={companyId} />}
          {durum === 'tur-secimi' && secim && (
            <TypeChoice
              secim={secim}
              secenekler={turSecenekleri(secim, canModule)}
              tur={tur}
              onTur={setTur}
              busy={confirm.isPending}
              onContinue={() => tur && confirm.mutate({ tur })}
            />
          )}
          {flow && tur && (
            <BelgeAkisi
              companyId={companyId}
              tur={tur}
              elle={flow === 'elle'}
              onFinish={startOver}
              onDonem={setFlowPeriod}
              onAnaliz={() => setAnalysed(true)}
              onTur={changeType}
            />
          )}
        </>
      ) : (
        <ScopeNeeded description="Belgeler tek şirkete yüklenir. Üst çubuktan şirketi seçin." />
      )}
    </div>
  );
}

/** Whether the main process keeps a picked file for this screen; it is given up when the screen is left. */
function useHeldFile() {
  // A ref rather than state: the cleanup, created once on mount, must see the value at the time of
  // leaving, and changing it needs no render.
  const held = useRef(false);
  useEffect(
    () => () => {
      // Nobody is there to tell: a file that isn't released is forgotten after a while.
      if (held.current) call('veriBelge.birak', {}).catch(() => {});
    },
    [],
  );
  return held;
}
