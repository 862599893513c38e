/** Lets those who change the same thing do so one after the other, each with what the one before has left. */
export class GiliranSesi {
  /** The last one in each row. */
  private readonly terakhir = new Map<string, Promise<void>>();

  /** Gives what ends the turn. */
  async ambil(kunci: string): Promise<() => void> {
    const sebelum = this.terakhir.get(kunci);
    let akhiri = () => {};
    const usai = new Promise<void>((lanjut) => {
      akhiri = lanjut;
    });
    this.terakhir.set(kunci, usai);
    await sebelum;
    return () => {
      if (this.terakhir.get(kunci) === usai) this.terakhir.delete(kunci);
      akhiri();
    };
  }
}
