/*
 * Warns inside a flow that LocalDB is missing and leads the user to the install dialog.
 * `LocalDbGerekli` owns the install state and passes parts of it to the stateless notice and the
 * whole of it to the dialog. Opening the dialog, installing and the status query that follows
 * therefore act on one state, and the notice disappears once that query reports LocalDB as
 * installed.
 */
import type { ReactNode } from 'react';
import { Notice } from '#kit/fields/notice.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { InstallDialog } from './install-dialog.tsx';
import { useLocalDbKurulum } from './use-localdb-kurulum.ts';

interface Props {
  /** The flow that needs LocalDB, as a noun phrase. */
  baglam: string;
  /** The user installs it: the program offers no download. */
  elle: boolean;
  /**
   * Opens the dialog in both modes; `elle` changes just the button's label and the explanation
   * above it.
   */
  onKur(): void;
  onSayfaAc(): void;
  /**
   * Without a handler the button for the tools tab isn't rendered, for flows that have no such tab
   * to go to.
   */
  onAraclar?: (() => void) | undefined;
  children?: ReactNode;
}

/**
 * Takes everything through props and calls no hooks, so it can be rendered in either mode without
 * a status query.
 */
export const LocalDbUyariGorunumu = ({ baglam, elle, onKur, onSayfaAc, onAraclar, children }: Props) => (
  <Notice tone="warning">
    <div className="grid gap-2">
      <p>
        <strong>LocalDB bu bilgisayarda kurulu değil.</strong> {baglam} için gerekir: LocalDB, Microsoft’un
        ücretsiz ve küçük SQL Server sürümüdür; Zevra verileri bununla kendi salt okunur kopyasında açar.
        Programınızın canlı verisine dokunulmaz.
      </p>
      {elle ? (
        <p>
          <strong>Sizi ne bekliyor:</strong> Zevra’nın bu sürümü LocalDB’yi kendisi indirmez. Microsoft’un
          sayfasından SqlLocalDB.msi paketini indirip çalıştırın; Windows bir yönetici izin penceresi
          gösterir. Kurulum bitince “Kurulum adımları” penceresinde yeniden denetleyin.
        </p>
      ) : (
        <>
          <p>
            <strong>Nelere dikkat:</strong> Kurulum Microsoft’un resmî adresinden indirilir; Microsoft imzası
            doğrulanmadan çalıştırılmaz ve Windows bir yönetici izin penceresi gösterir. Lisans koşullarını
            sizin onaylamanız gerekir. Dosya yalnız siz onay verince indirilir.
          </p>
          <p>
            <strong>Sizi ne bekliyor:</strong> “LocalDB’yi şimdi kur” düğmesine basın, açılan pencerede ne
            indirileceğini okuyup lisansı onaylayın. İsterseniz kurulumu Microsoft’un sayfasından elle de
            yapabilirsiniz.
          </p>
        </>
      )}
      <div className="flex flex-wrap gap-2">
        <Button size="sm" onClick={onKur}>
          {elle ? 'Kurulum adımları' : 'LocalDB’yi şimdi kur'}
        </Button>
        <Button size="sm" variant="outline" onClick={onSayfaAc}>
          Microsoft indirme sayfasını aç
        </Button>
        {onAraclar && (
          <Button size="sm" variant="ghost" onClick={onAraclar}>
            Araçlar sekmesini aç
          </Button>
        )}
      </div>
      {children}
    </div>
  </Notice>
);

/** Warns while LocalDB is missing. The dialog outlives the warning, so that its verdict can be read. */
export function LocalDbGerekli(props: Pick<Props, 'baglam' | 'onAraclar'>) {
  // Must stay in this component rather than in the notice: when `eksik` turns false the notice
  // unmounts, and state kept there would take the dialog's result with it.
  const kurulum = useLocalDbKurulum();
  return (
    <>
      {kurulum.eksik && (
        <LocalDbUyariGorunumu {...props} elle={kurulum.elle} onKur={kurulum.ac} onSayfaAc={kurulum.sayfaAc} />
      )}
      <InstallDialog kurulum={kurulum} />
    </>
  );
}
