import type { DataPaths } from '../../runtime/data-paths.ts';

/** What a reset deletes and what it leaves, as users read it before they confirm. */
export const silinecekMaddeleri = ({ dbPath, backupDir, windowDir }: DataPaths) => ({
  silinecekler: [
    `Veri tabanı: bütün şirketler, dönemler, mizanlar, analizler, ödemeler, ayarlar ve denetim izi (${dbPath}).`,
    'Bütün kullanıcılar; parolaları, iki faktörlü doğrulamaları ve "Beni hatırla" kayıtları. Sonraki açılışta program ilk kurulum gibi açılır ve yeni sahip kullanıcıyı siz oluşturursunuz.',
    'Yüklenen dosyalar ve belgeler (Dosyalar klasörü).',
    `Yedekler klasöründeki bütün yedekler ve güvenlik kopyaları (${backupDir}); bu klasör de silineceği için sıfırlama yedeği başka bir yere alınır.`,
    'Mevzuat deposu, parametre paketleri, kaynak program SQL kopyaları ve indirilen araçlar.',
    'Günlük dosyaları (log klasörü); yeni günlüğe yalnız sıfırlamanın yapıldığını ve yedeğin yolunu gösteren bir satır yazılır.',
    `Pencere önbelleği ve yerel depolama (${windowDir}).`,
  ],
  silinmeyecekler: [
    'Programın kurulum dosyaları ve güncelleme önbelleği; programı kaldırma davranışı değişmez.',
    'Sıfırlama öncesi alınan yedek klasörü (veri klasörünün dışındadır); işiniz bitince kendiniz silmelisiniz.',
    'Daha önce Excel, PDF ya da Word olarak dışarı aktardığınız dosyalar.',
    'Veri klasörünün dışındaki yedekler: ikinci konuma yazılan kopyalar ve başka yere kaydettiğiniz yedek dosyaları; gerekmiyorsa kendiniz silmelisiniz.',
    'Veri klasöründe programın oluşturmadığı dosya ve klasörler (varsa aşağıda tek tek yazılır); yalnız programın kendi öğeleri silinir.',
  ],
});
