/** Screens that are still to come. Others may lead to them already: a tap answers with a short notice. */
