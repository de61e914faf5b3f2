console.log('Quillfen Terminal')
