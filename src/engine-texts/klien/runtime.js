// Client runtime of Kawung pages: the functions that client blocks may call. It shares one function
// scope with the page's blocks and with `__kwg`, and uses neither eval nor network nor storage.

/** Listens for an event; returns a function that stops listening. */
function dengarkan(sasaran, jenis, penangan, opsi) {
  __kwg.pendengar(sasaran, jenis, penangan);
  var pilihan = __kwg.opsiPendengar(opsi);
  sasaran.addEventListener(jenis, penangan, pilihan);
  return function () {
    sasaran.removeEventListener(jenis, penangan, pilihan);
  };
}

/** Listens once for all elements inside the target that match, also for those added later. */
function delegasi(sasaran, jenis, pemilih, penangan, opsi) {
  __kwg.pendengar(sasaran, jenis, penangan);
  return dengarkan(sasaran, jenis, function (peristiwa) {
    var asal = peristiwa.target;
    var elemen = asal && asal.closest ? asal.closest(pemilih) : null;
    if (elemen && elemen !== sasaran && sasaran.contains(elemen)) {
      penangan.call(elemen, peristiwa, elemen);
    }
  }, opsi);
}

/** Sends an event of the page's own; false when a listener prevented it. */
function picu(sasaran, jenis, rincian) {
  __kwg.sasaran(sasaran, 'picu(pilih("#daftar"), "berubah")');
  return sasaran.dispatchEvent(
    new CustomEvent(jenis, { bubbles: true, cancelable: true, detail: rincian })
  );
}

/** A promise of the next event of this kind. */
function tunggu_peristiwa(sasaran, jenis) {
  return new Promise(function (selesai) {
    dengarkan(sasaran, jenis, selesai, { sekali: true });
  });
}

function pilih(pemilih, akar) {
  return (akar || document).querySelector(pemilih);
}

function pilih_semua(pemilih, akar) {
  return Array.from((akar || document).querySelectorAll(pemilih));
}
