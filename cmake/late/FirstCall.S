// Finds the function that a slot (in r11) belongs to, and calls it with the arguments of the original call.

.section .note.GNU-stack, "", @progbits
.text
.globl loadAtFirstCall
.hidden loadAtFirstCall
.type loadAtFirstCall, @function
loadAtFirstCall:
    .cfi_startproc
    push %rbp
    .cfi_def_cfa_offset 16
    .cfi_offset rbp, -16
    mov %rsp, %rbp
    .cfi_def_cfa_register rbp

    // Everything that can hold arguments; rax has the number of vector registers of a variadic call.
    push %rdi
    push %rsi
    push %rdx
    push %rcx
    push %r8
    push %r9
    push %rax
    sub $136, %rsp
    movups %xmm0, 0(%rsp)
    movups %xmm1, 16(%rsp)
    movups %xmm2, 32(%rsp)
    movups %xmm3, 48(%rsp)
    movups %xmm4, 64(%rsp)
    movups %xmm5, 80(%rsp)
    movups %xmm6, 96(%rsp)
    movups %xmm7, 112(%rsp)

    mov %r11, %rdi
    call loadFunction
    mov %rax, %r11

    movups 0(%rsp), %xmm0
    movups 16(%rsp), %xmm1
    movups 32(%rsp), %xmm2
    movups 48(%rsp), %xmm3
    movups 64(%rsp), %xmm4
    movups 80(%rsp), %xmm5
    movups 96(%rsp), %xmm6
    movups 112(%rsp), %xmm7
    add $136, %rsp
    pop %rax
    pop %r9
    pop %r8
    pop %rcx
    pop %rdx
    pop %rsi
    pop %rdi
    pop %rbp
    .cfi_def_cfa rsp, 8
    jmp *%r11
    .cfi_endproc
    .size loadAtFirstCall, . - loadAtFirstCall
