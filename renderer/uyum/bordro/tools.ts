/*
 * Holds the titles, descriptions, icons and paths of the payroll screens as plain data, with no
 * logic of its own. Paths of the calculation tools are taken from PATH_OF_KIND, so a route changed
 * there changes here too.
 */
import {
  BadgePercent,
  Calculator,
  CalendarRange,
  Clock,
  History,
  type LucideIcon,
  UserMinus,
  Users,
} from 'lucide-react';
import { PATH_OF_KIND } from '#shared/bordro/kinds.ts';

/**
 * What an entry needs to be shown and opened; the icon is the lucide component itself, not a
 * rendered element.
 */
export interface PayrollTool {
  path: string;
  title: string;
  description: string;
  icon: LucideIcon;
}

export const PAYROLL_CENTER = {
  title: 'Bordro ve SGK Merkezi',
  description:
    'Bordro, tazminat ve SGK teşvik hesapları; oranlar Parametreler defterinden hesap tarihine göre okunur.',
};

/**
 * Has no path or icon, so it is a heading text and not a PayrollTool.
 */
export const SGK_WORKBENCH = {
  title: 'SGK Teşvik Uygunluğu',
  description:
    'Her çalışan için hangi SGK teşvikinin uygun ve en yararlı olduğu; bildirge ve tahakkukla karşılaştırması.',
};

/**
 * Checked with satisfies instead of a type annotation, so each entry must be a full PayrollTool
 * while the exact keys stay known: a misspelt PAYROLL_TOOLS key fails to compile. The historic
 * entry writes its path out, as it does not come from a calculation kind.
 */
export const PAYROLL_TOOLS = {
  grossNet: {
    path: PATH_OF_KIND.brut_net,
    title: 'Brüt-Net Hesaplama',
    description:
      'Brütten nete ve netten brüte; SGK, kümülatif gelir vergisi, asgari ücret istisnası, damga ve işveren maliyeti.',
    icon: Calculator,
  },
  yearly: {
    path: PATH_OF_KIND.yillik,
    title: 'Yıllık Bordro',
    description: '12 ayın kümülatif seyri, dilim geçişi, zam ve ikramiye; grafik ve dışa aktarma.',
    icon: CalendarRange,
  },
  bulk: {
    path: PATH_OF_KIND.toplu,
    title: 'Toplu Bordro',
    description: 'Excel personel listesiyle toplu hesap; personel tablosu ve toplamlar.',
    icon: Users,
  },
  severance: {
    path: PATH_OF_KIND.kidem_ihbar,
    title: 'Kıdem ve İhbar',
    description: 'Hizmet süresi, kıdem tavanı ve damga, ihbar süresi ve vergisi, yıllık izin hakkı.',
    icon: UserMinus,
  },
  incentives: {
    path: PATH_OF_KIND.tesvik,
    title: 'SGK Teşvikleri',
    description: '5510, 6111, 14857 ve diğer teşviklerin aylık destek tutarı, dayanağı ve şart listesi.',
    icon: BadgePercent,
  },
  claims: {
    path: PATH_OF_KIND.iscilik,
    title: 'İşçilik Alacakları',
    description: 'Fazla çalışma, hafta tatili, UBGT, gece aşımı ve izin; kıdem, ihbar ve faiz.',
    icon: Clock,
  },
  historic: {
    path: '/uyum/bordro/gecmis-parametreler',
    title: 'Geçmiş Yıl Parametreleri',
    description: 'Yıla göre bordro parametre seti, gelir vergisi tarifeleri, asgari ücret ve kıdem tavanı.',
    icon: History,
  },
} satisfies Record<string, PayrollTool>;
