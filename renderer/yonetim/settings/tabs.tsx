/*
 * Defines the tabs of the settings screen as data: what identifies a tab, the texts and icon that
 * present it, its help topic and the component that fills it. The components come from several
 * areas of the program and are only referred to here, so adding a tab means adding an entry and no
 * rendering code in this module. An entry may also name another screen to which it merely leads.
 */
import {
  BellIcon,
  DatabaseIcon,
  FileTextIcon,
  KeyRoundIcon,
  type LucideIcon,
  RefreshCwIcon,
  ScaleIcon,
  Share2Icon,
  SlidersHorizontalIcon,
  UserRoundIcon,
} from 'lucide-react';
import type { FunctionComponent } from 'react';
import type { SettingsTab } from '#renderer/app/gates/tab-summary.ts';
import { MevzuatDurumPage } from '../../mevzuat/depo/mevzuat-durum-screen.tsx';
import { GuncellemelerBolumu } from '../../surum/update-settings.tsx';
import { AccountScreen } from '../account/account-screen.tsx';
import { IkiFaktorPage } from '../two-factor/two-factor-screen.tsx';
import { DataTab } from './factory-reset/data-tab.tsx';
import { GeneralTab } from './general-tab.tsx';
import { ReportsLinkCard } from './link-cards.tsx';
import { BildirimTercihleriIcerik } from './notifications/preferences-tab.tsx';
import { AyarlarPaylasim } from './sharing/sharing-tab.tsx';

/**
 * One tab as data. Every field but leadsTo is required, so an entry without a text, an icon or a
 * help topic fails the type check.
 */
export interface SettingsTabDefinition {
  /** Also the value of the address parameter `sekme`. */
  value: SettingsTab;
  /**
   * The short name of the tab, in the user's language.
   */
  label: string;
  /**
   * Tells in a sentence what the tab holds. It is written by hand, so it must be changed along
   * with the content.
   */
  description: string;
  /**
   * The icon component itself, not a drawn element; size and colour are left to whoever renders
   * it.
   */
  icon: LucideIcon;
  /**
   * Need not be unique: 'hesabim' and 'iki-faktor' share a topic, and so do 'genel' and 'veri'.
   */
  helpTopic: string;
  /**
   * A component that gets no props from this definition, so it has to fetch its own data, as
   * AyarlarPaylasim does. Being a reference, it runs no query before it is rendered.
   */
  content: FunctionComponent;
  /** The screen to which the tab only leads: without it there is no tab. */
  leadsTo?: string;
}

/**
 * The order of the entries is the order in which a reader of the array meets them. The type checks
 * each value against SettingsTab, but it notices neither a tab that is absent nor a value used
 * twice, so both need care when the list changes. 'raporlar' is the one entry with leadsTo: its
 * settings are made on the screen at that path, and its content is a card instead of a form.
 */
export const AYARLAR_SEKME_TANIMLARI: readonly SettingsTabDefinition[] = [
  {
    value: 'genel',
    label: 'Genel',
    description: 'Görünüm, oturum kilidi, giriş güvenliği ve parola kurtarma ayarları.',
    icon: SlidersHorizontalIcon,
    helpTopic: 'yonetim-ayarlar',
    content: GeneralTab,
  },
  {
    value: 'hesabim',
    label: 'Hesabım',
    description: 'Ad soyad, unvan, e-posta, telefon, doğum tarihi ve profil resminiz; güvenlik kısayolları.',
    icon: UserRoundIcon,
    helpTopic: 'yonetim-ayarlar--hesabim',
    content: AccountScreen,
  },
  {
    value: 'iki-faktor',
    label: 'İki faktörlü doğrulama',
    description:
      'Parolaya ek olarak telefonunuzdaki kimlik doğrulama uygulamasının ürettiği 6 haneli kod istenir; kurulum, kurtarma kodları ve kullanıcıların doğrulama durumu.',
    icon: KeyRoundIcon,
    helpTopic: 'yonetim-ayarlar--hesabim',
    content: IkiFaktorPage,
  },
  {
    value: 'raporlar',
    label: 'Marka ve raporlar',
    description:
      'Marka ile rapor biçimi, dosya adı ve kayıt klasörü varsayılanları Raporlar > Şablon ve Marka ekranında tek yerde ayarlanır.',
    icon: FileTextIcon,
    helpTopic: 'yonetim-ayarlar--marka-ve-raporlar',
    content: ReportsLinkCard,
    leadsTo: '/rapor/sablon',
  },
  {
    value: 'paylasim',
    label: 'Paylaşım',
    description: 'Raporların e-posta ve WhatsApp ile nasıl paylaşılacağı ve paylaşım geçmişi.',
    icon: Share2Icon,
    helpTopic: 'yonetim-ayarlar-paylasim',
    content: AyarlarPaylasim,
  },
  {
    value: 'bildirimler',
    label: 'Bildirimler',
    description:
      'Hangi bildirimlerin size geleceğini ve hangilerinin Windows bildirimi olarak da gösterileceğini seçin; tercihler yalnız sizin kullanıcınız için saklanır.',
    icon: BellIcon,
    helpTopic: 'yonetim-bildirim-tercihleri',
    content: BildirimTercihleriIcerik,
  },
  {
    value: 'guncellemeler',
    label: 'Güncellemeler',
    description: 'Programın yeni sürümleri denetlemesi, indirmesi ve kurması.',
    icon: RefreshCwIcon,
    helpTopic: 'yonetim-guncellemeler',
    content: GuncellemelerBolumu,
  },
  {
    value: 'veri',
    label: 'Veri ve sıfırlama',
    description:
      'Veri kaynağı ayarları (program bağlantısı, program klasörü, yedek dosyası, yerel veri tabanı ve okuyucu kullanıcı) Veri > Kaynaklar ekranındadır; buradan açılır.',
    icon: DatabaseIcon,
    helpTopic: 'yonetim-ayarlar',
    content: DataTab,
  },
  {
    value: 'mevzuat',
    label: 'Mevzuat deposu',
    description:
      'Yerel mevzuat deposunun özeti, Resmî Gazete denetimi, kaynak durumu, belge ve özelge indirme ve eski panelden içe aktarma.',
    icon: ScaleIcon,
    helpTopic: 'mevzuat-mevzuat-deposu',
    content: MevzuatDurumPage,
  },
];
