// Only the browser knows the theme of the device. This runs before the first picture is drawn.
if (matchMedia('(prefers-color-scheme: dark)').matches) document.documentElement.dataset.theme = 'dark'
