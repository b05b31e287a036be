// What this window has kept, such as a cart, belongs to the data that it was opened on. This runs before it is read.
const { shop } = document.documentElement.dataset
if (sessionStorage.getItem('shop') !== shop) sessionStorage.clear()
sessionStorage.setItem('shop', shop)
