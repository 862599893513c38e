// Loads a page anew when the project that it shows has changed. Only the development server adds it. A
// hidden page lets go of its connection, since browsers allow one site but a few, and looks again when
// it is shown.
(function () {
  "use strict";
  var keadaan = document.currentScript.dataset.keadaan;
  var kabar = null;

  function perbarui() {
    if (document.hidden) {
      if (kabar) kabar.close();
      kabar = null;
    } else if (!kabar) {
      kabar = new EventSource("/__kwg/perubahan");
      kabar.onmessage = function (peristiwa) {
        if (peristiwa.data !== keadaan) location.reload();
      };
    }
  }

  document.addEventListener("visibilitychange", perbarui);
  perbarui();
})();
