/** Words that the editor colours as keywords: the language's own, its word operators and its literals. */
export const KAWUNG_KEYWORDS: readonly string[] = `
  tetap ubah fungsi jika atau_jika melainkan kembalikan untuk selama berhenti lanjut lempar
  coba tangkap akhirnya awakutu jenis_dari baru asinkron tunggu benar salah kosong
  tak_terdefinisi dan atau sama_dengan beda_dengan instans_dari bit_dan bit_atau bit_xor
  bit_bukan geser_kiri geser_kanan geser_kanan_tanpa_tanda bila_kosong kelas konstruktor
  turunan induk ini statis ambil atur pembangkit hasilkan hasilkan_dari dari dalam pilih kasus
  bawaan lakukan pakai ekspor sebagai komponen html klien js_asli
`
  .trim()
  .split(/\s+/);

export const JAVASCRIPT_KEYWORDS: readonly string[] = `
  const let var function return if else for while do break continue switch case default new
  class extends import export from async await try catch finally throw typeof instanceof true
  false null undefined this
`
  .trim()
  .split(/\s+/);
