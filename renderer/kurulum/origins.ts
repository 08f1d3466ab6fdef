/*
 * Maps each data origin to the icon and text of its card and to the screen where its data is
 * brought in. The origin step shows the icon and text, and the finish step uses the target for its
 * buttons.
 */
import {
  DatabaseIcon,
  FileSpreadsheetIcon,
  HistoryIcon,
  type LucideIcon,
  PencilIcon,
  ServerIcon,
} from 'lucide-react';
import type { SetupDataOrigin } from '#shared/sirket/setup/wizard.ts';

interface OriginCard {
  icon: LucideIcon;
  text: string;
  /** The screen where the data is brought in. */
  target: string;
}

/**
 * Shared by the three origins that read from a SQL Server.
 */
const PROGRAM_CONNECTIONS = '/veri/kaynaklar';
const UPLOAD = '/veri/belge-yukle';

/**
 * The Record type makes a missing card a compile error, so a new origin can't be added without its
 * text and target.
 */
export const ORIGIN_CARDS: Readonly<Record<SetupDataOrigin, OriginCard>> = {
  zirve: {
    icon: DatabaseIcon,
    text: 'Zirve’nin SQL Server veri tabanından salt okunur bağlantı; firmalar ve yıllar otomatik bulunur.',
    target: PROGRAM_CONNECTIONS,
  },
  gms: {
    icon: DatabaseIcon,
    text: 'GMS.NET (MikroKom) SQL Server veri tabanından salt okunur bağlantı.',
    target: PROGRAM_CONNECTIONS,
  },
  genel_sql: {
    icon: ServerIcon,
    text: 'Başka bir muhasebe programının SQL Server veri tabanı; tablolar keşifle eşlenir.',
    target: PROGRAM_CONNECTIONS,
  },
  dosya: {
    icon: FileSpreadsheetIcon,
    text: 'Programdan alınan mizan, bilanço veya beyanname dosyası (Excel / PDF).',
    target: UPLOAD,
  },
  elle: { icon: PencilIcon, text: 'Mizan veya tablo rakamlarını ekrandan elle girme.', target: UPLOAD },
  eski_program: {
    icon: HistoryIcon,
    text: 'Eski Orvane programının yedeğinden kayıtları aktarma (Eski Veri Aktarımı).',
    target: '/yonetim/eski-veri-aktarimi',
  },
};
