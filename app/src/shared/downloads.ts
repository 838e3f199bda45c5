/** The backend's public folder with the installers and the macOS update feed. Empty without a backend. */
export const defaultDownloadBase = (backendAddress = '') =>
  backendAddress && `${backendAddress.replace(/\/+$/, '')}/storage/v1/object/public/versions`
