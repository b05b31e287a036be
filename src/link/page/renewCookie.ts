/**
 * The host gives its files to whoever has the cookie that comes with the page. It goes when the browser's data are
 * cleared, while the open page works on: without it an invoice is an empty sheet, and a backup an empty file.
 */
export const renewCookie = () => fetch('/', { method: 'HEAD' })
