// The yearly communiqués that set many amounts at once.

export const GV_2023 = '323 Seri No.lu Gelir Vergisi Genel Tebliği (RG 30.12.2022, 32059 2. mük.)';
/**
 * The year in the name is the one after the gazette's: this text was printed on 30.12.2023.
 */
export const GV_2024 = '324 Seri No.lu Gelir Vergisi Genel Tebliği (RG 30.12.2023, 32415 2. mük.)';
export const GV_2025 = '329 Seri No.lu Gelir Vergisi Genel Tebliği (RG 30.12.2024, 32768 2. mük.)';
export const GV_2026 = '332 Seri No.lu Gelir Vergisi Genel Tebliği (RG 31.12.2025, 33124 5. mük.)';

/**
 * Unlike the GV texts, these name no gazette date or number.
 */
export const VUK_2024 = '556 Sıra No.lu VUK Genel Tebliği';
export const VUK_2025 = '577 Sıra No.lu VUK Genel Tebliği';
export const VUK_2026 = '588 Sıra No.lu VUK Genel Tebliği';
