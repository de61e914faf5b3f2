document.title = 'Quillfen Terminal'
