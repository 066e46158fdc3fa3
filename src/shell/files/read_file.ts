/** For a picture. A text needs no helper: `file.text()` reads UTF-8 and drops the byte-order mark. Both reject. */
export function readFileAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(new Error('Gagal membaca file', { cause: reader.error }))
    reader.readAsDataURL(file)
  })
}
