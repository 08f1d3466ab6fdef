import { type ComponentType, lazy, Suspense } from 'react';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { usePermission } from '#kit/session/permission.ts';
import { type BelgeTuru, belgeTuruAkisKimligi } from '#shared/belge/turler.ts';

export interface BelgeAkisiProps {
  companyId: string;
  tur: BelgeTuru;
  /** The data is typed in: there is no file. */
  elle: boolean;
  /** The user is through and may bring in the next document. */
  onFinish(): void;
  /** A flow that chooses its own period tells which, for the screen's strip. */
  onDonem?(label: string | undefined): void;
  /** The document is in; its flow still shows the way to what came of it. */
  onAnaliz?(): void;
  /** The file turned out to be of another type, whose flow goes on. */
  onTur?(tur: BelgeTuru): void;
}

/** The flows of this screen, by the operation that opens their files. */
export const BELGE_AKIS_BILESENLERI: Readonly<Record<string, ComponentType<BelgeAkisiProps>>> = {
  'defter.dosyaSec': lazy(async () => ({
    default: (await import('../../analiz/defter/import/defter-akisi.tsx')).DefterAkisi,
  })),
  'analizYukleme.dosyaAc': lazy(async () => ({
    default: (await import('../mizan/upload-wizard.tsx')).UploadWizard,
  })),
  'beyanname.ayristir': lazy(async () => ({
    default: (await import('../../uyum/beyanname/beyanname-akisi.tsx')).BeyannameAkisi,
  })),
  'statementImport.open': lazy(async () => ({
    default: (await import('../../nakit/ekstre/import/ekstre-wizard.tsx')).EkstreAkisi,
  })),
  'bankImport.open': lazy(async () => ({
    default: (await import('../../banka/ice-aktarma/list-flow.tsx')).BankaListesiAkisi,
  })),
  'musteri.ledgerUpload': lazy(async () => ({
    default: (await import('../../musteri/muavin/import-wizard.tsx')).LedgerFlow,
  })),
  'mutabakat.dosyaSec': lazy(async () => ({
    default: (await import('../efatura/efatura.tsx')).Efatura,
  })),
  'efaturaXml.dosyaSec': lazy(async () => ({
    default: (await import('../efatura/xml-yolu.tsx')).XmlYolu,
  })),
};

const KayitliListeler = lazy(async () => ({
  default: (await import('../efatura/kayitli-listeler.tsx')).KayitliListeler,
}));

/** What a finished flow has saved. */
export function KayitliBelgeler({ companyId }: { companyId: string }) {
  const { canModule } = usePermission();
  return <Suspense>{canModule('uyum') && <KayitliListeler companyId={companyId} />}</Suspense>;
}

export function BelgeAkisi(props: BelgeAkisiProps) {
  const Flow = BELGE_AKIS_BILESENLERI[belgeTuruAkisKimligi(props.tur)];
  return (
    <Suspense
      fallback={
        <div aria-busy>
          <span className="sr-only">Yükleme akışı hazırlanıyor.</span>
          <Skeleton className="h-80" />
        </div>
      }
    >
      {Flow && <Flow {...props} />}
    </Suspense>
  );
}
