#pragma once

// Offers the web page of a program that reads PDF files (text 10192/6), and opens it when a person wants
// that. False when there is no such page, or it isn't wanted.
bool OfferPdfReader();
